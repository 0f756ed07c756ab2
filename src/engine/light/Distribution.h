#pragma once

#include <opencv2/core.hpp>

#include <vector>

// Where many values lie, found by counting instead of sorting.
class Distribution {
public:
    explicit Distribution(const std::vector<float>& values) // at least one, all finite
        : m_counts(4096)
        , m_total(values.size())
    {
        double lowest = 0, highest = 0;
        cv::minMaxLoc(values, &lowest, &highest);
        m_lowest = float(lowest);
        m_step = std::max(float(highest - lowest) / (m_counts.size() - 1), 1e-6f);
        for (const float value : values)
            ++m_counts[size_t((value - m_lowest) / m_step)];
    }

    // What this share of the values doesn't exceed.
    float quantile(double share) const
    {
        size_t i = 0;
        for (double count = m_counts[0]; count < share * m_total; count += m_counts[i])
            ++i;
        return m_lowest + i * m_step;
    }

private:
    std::vector<int> m_counts;
    double m_total = 0;
    float m_lowest = 0, m_step = 0;
};
