#include "light/GuidedGain.h"

#include "light/TileColors.h"
#include "light/forRows.h"
#include "light/tone.h"

constexpr int radius = 2;

namespace {

// Means over boxes, one row after the other. Beyond the edge the last pixel repeats.
class BoxRow {
public:
    explicit BoxRow(int width)
        : m_sums(width + 2 * radius)
        , mean(width)
    {
    }

    // Of f(a, b).
    template <class F>
    [[gnu::always_inline]] inline void read(const cv::Mat& a, const cv::Mat& b, int y, F f)
    {
        const int width = a.cols;
        float* __restrict sums = m_sums.data();
        std::fill(m_sums.begin(), m_sums.end(), 0.f);
        for (int row = y - radius; row <= y + radius; ++row) {
            const int inside = std::clamp(row, 0, a.rows - 1);
            const float *rowA = a.ptr<float>(inside), *rowB = b.ptr<float>(inside);
#pragma GCC ivdep
            for (int x = 0; x < width; ++x)
                sums[x + radius] += f(rowA[x], rowB[x]);
        }
        std::fill_n(sums, radius, sums[radius]);
        std::fill_n(sums + radius + width, radius, sums[radius + width - 1]);
        constexpr float share = 1.f / ((2 * radius + 1) * (2 * radius + 1));
        float* __restrict out = mean.data();
#pragma GCC ivdep
        for (int x = 0; x < width; ++x)
            out[x] = (sums[x] + sums[x + 1] + sums[x + 2] + sums[x + 3] + sums[x + 4]) * share;
    }

private:
    std::vector<float> m_sums;

public:
    std::vector<float> mean;
};

}

VECTORIZED static void fitLines(const cv::Mat& stops, const cv::Mat& gain,
    const GuidedGain::Limits& limits, cv::Mat& slopes, cv::Mat& offsets, int begin, int end)
{
    const int width = stops.cols;
    BoxRow s(width), g(width), ss(width), sg(width);
    const auto first = [](float a, float) { return a; };
    const auto product = [](float a, float b) { return a * b; };
    for (int y = begin; y < end; ++y) {
        s.read(stops, stops, y, first);
        g.read(gain, gain, y, first);
        ss.read(stops, stops, y, product);
        sg.read(stops, gain, y, product);
        const float *meanS = s.mean.data(), *meanG = g.mean.data();
        const float *meanSS = ss.mean.data(), *meanSG = sg.mean.data();
        float* __restrict slope = slopes.ptr<float>(y);
        float* __restrict offset = offsets.ptr<float>(y);
#pragma GCC ivdep
        for (int x = 0; x < width; ++x) {
            const float variance = std::max(meanSS[x] - meanS[x] * meanS[x], 0.f);
            slope[x] = clamped((meanSG[x] - meanS[x] * meanG[x]) / (variance + limits.variance),
                limits.lowestSlope, limits.highestSlope);
            offset[x] = meanG[x] - slope[x] * meanS[x];
        }
    }
}

VECTORIZED static void averageRows(const cv::Mat& from, cv::Mat& to, int begin, int end)
{
    BoxRow box(from.cols);
    for (int y = begin; y < end; ++y) {
        box.read(from, from, y, [](float a, float) { return a; });
        std::copy(box.mean.begin(), box.mean.end(), to.ptr<float>(y));
    }
}

GuidedGain::GuidedGain(const cv::Mat& stops, const cv::Mat& gain)
    : GuidedGain(stops, gain, Limits{})
{
}

GuidedGain::GuidedGain(const cv::Mat& stops, const cv::Mat& gain, const Limits& limits)
    : m_slope(stops.size(), CV_32FC1)
    , m_offset(stops.size(), CV_32FC1)
{
    cv::Mat slope(stops.size(), CV_32FC1), offset(stops.size(), CV_32FC1);
    forRows(stops.rows,
        [&](int begin, int end) { fitLines(stops, gain, limits, slope, offset, begin, end); });
    forRows(stops.rows, [&](int begin, int end) {
        averageRows(slope, m_slope, begin, end);
        averageRows(offset, m_offset, begin, end);
    });
}

GuidedGain::Rows::Rows(const GuidedGain& gain, const Place& place, const Tile& tile)
    : m_gain(gain)
    , m_rowsPerPixel(double(gain.m_slope.rows) / place.pictureSize.height())
    , m_top(tile.origin.y() * m_rowsPerPixel - 0.5)
    , m_column(tile.width())
    , m_share(tile.width())
    , m_slope(tile.width())
    , m_offset(tile.width())
{
    const double columnsPerPixel = double(gain.m_slope.cols) / place.pictureSize.width();
    for (int x = 0; x < tile.width(); ++x) {
        const double column = std::clamp(
            (tile.origin.x() + x + 0.5) * columnsPerPixel - 0.5, 0.0, gain.m_slope.cols - 1.0);
        m_column[x] = column;
        m_share[x] = column - m_column[x];
    }
}

VECTORIZED void GuidedGain::applyToLight(const Place& place, Tile& tile) const
{
    forEachGuidedPixel(
        tile, place, *this, [](Color light) { return stops(light); },
        [](Color light, float factor) { return relitLight(light, factor); });
}

void GuidedGain::applyToDisplayValues(const Place& place, Tile& tile) const
{
    convert(tile, TileColors::Encoded, TileColors::Light);
    applyToLight(place, tile);
    convert(tile, TileColors::Light, TileColors::Encoded);
}
