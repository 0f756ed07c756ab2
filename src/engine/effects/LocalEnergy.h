#pragma once

#include "light/mirrored.h"

#include <opencv2/core.hpp>

#include <vector>

// The mean square around each pixel of a plane, row after row from the top.
class LocalEnergy {
public:
    static constexpr int radius = 3;

    explicit LocalEnergy(const cv::Mat& plane)
        : m_plane(plane)
        , m_squares(side * plane.cols)
        , m_column(plane.cols + 2 * radius)
    {
        for (int y = 0; y < std::min(radius, plane.rows); ++y)
            square(y);
    }

    // The plane may change up to the row that was asked for last.
    [[gnu::always_inline]] inline void row(int y, float* __restrict mean)
    {
        if (y + radius < m_plane.rows)
            square(y + radius);
        const float* rows[side];
        for (int i = 0; i < side; ++i)
            rows[i] = squares(mirrored(y + i - radius, m_plane.rows));
        float* __restrict column = m_column.data() + radius;
        const int width = m_plane.cols;
        for (int x = 0; x < width; ++x)
            column[x] = (rows[0][x] + rows[1][x]) + (rows[2][x] + rows[3][x])
                + (rows[4][x] + rows[5][x]) + rows[6][x];
        for (int i = 1; i <= radius; ++i) {
            column[-i] = column[mirrored(-i, width)];
            column[width - 1 + i] = column[mirrored(width - 1 + i, width)];
        }
        for (int x = 0; x < width; ++x)
            mean[x] = ((column[x - 3] + column[x + 3]) + (column[x - 2] + column[x + 2])
                          + (column[x - 1] + column[x + 1]) + column[x])
                    / (side * side)
                + 1e-12f;
    }

private:
    static constexpr int side = 2 * radius + 1;

    float* squares(int y) { return m_squares.data() + y % side * m_plane.cols; }

    [[gnu::always_inline]] inline void square(int y)
    {
        const float* __restrict detail = m_plane.ptr<float>(y);
        float* __restrict result = squares(y);
        for (int x = 0; x < m_plane.cols; ++x)
            result[x] = detail[x] * detail[x];
    }

    const cv::Mat& m_plane;
    std::vector<float> m_squares; // of the rows around, each at its number modulo side
    std::vector<float> m_column;
};
