#pragma once

#include "light/fast.h"

#include <opencv2/core.hpp>

#include <vector>

// Planes at half, a quarter… of their size, row by row: whoever works on them computes the rows of
// the full size while they are needed and never keeps them.

// Halves rows that come one after the other, smoothed by (1, 4, 6, 4, 1)/16 both ways. Edges are
// mirrored. The plane has at least 3 rows and columns.
class RowHalver {
public:
    explicit RowHalver(cv::Size size)
        : m_size(size)
        , m_padded(size.width + 4)
    {
        for (std::vector<float>& row : m_rows)
            row.resize((size.width + 1) / 2);
    }

    // Writes row y of the half size; call it with rising y. write(y, row) gives the full-size rows.
    template <class F> [[gnu::always_inline]] inline void halve(int y, F write, float* out)
    {
        for (m_next = std::max(m_next, 2 * y - 2); m_next <= std::min(2 * y + 2, m_size.height - 1);
             ++m_next) {
            write(m_next, m_padded.data() + 2);
            halveWidth(m_rows[m_next % 5].data());
        }
        const float* a = rowAt(2 * y - 2);
        const float* b = rowAt(2 * y - 1);
        const float* c = rowAt(2 * y);
        const float* d = rowAt(2 * y + 1);
        const float* e = rowAt(2 * y + 2);
        const int width = m_rows[0].size();
#pragma GCC ivdep
        for (int x = 0; x < width; ++x)
            out[x] = (a[x] + e[x] + 4 * (b[x] + d[x]) + 6 * c[x]) * (1 / 256.f);
    }

private:
    [[gnu::always_inline]] inline void halveWidth(float* out)
    {
        float* in = m_padded.data();
        const int end = m_size.width + 2;
        in[0] = in[4];
        in[1] = in[3];
        in[end] = in[end - 2];
        in[end + 1] = in[end - 3];
        const int width = m_rows[0].size();
#pragma GCC ivdep
        for (int x = 0; x < width; ++x)
            out[x] = in[2 * x] + in[2 * x + 4] + 4 * (in[2 * x + 1] + in[2 * x + 3])
                + 6 * in[2 * x + 2];
    }
    const float* rowAt(int y) const
    {
        const int last = m_size.height - 1;
        return m_rows[(y < 0 ? -y : y > last ? 2 * last - y : y) % 5].data();
    }

    cv::Size m_size;
    std::vector<float> m_padded, m_rows[5];
    int m_next = 0;
};

// Brings rows of a half-size plane back to the full size, smoothly.
class RowDoubler {
public:
    explicit RowDoubler(int width)
        : m_padded((width + 1) / 2 + 2)
        , m_row(width + 1)
    {
    }

    // Row y of the full size, valid until the next call.
    [[gnu::always_inline]] inline const float* doubled(const cv::Mat& half, int y)
    {
        const int width = half.cols;
        const float* middle = half.ptr<float>(y / 2);
        const float* below = half.ptr<float>(std::min(y / 2 + 1, half.rows - 1));
        const float* above = y % 2 ? below : half.ptr<float>(std::max(y / 2 - 1, 0));
        const float share = y % 2 ? 0.25f : 0.125f;
        float* in = m_padded.data();
#pragma GCC ivdep
        for (int x = 0; x < width; ++x)
            in[x + 1] = middle[x] * (1 - 2 * share) + (above[x] + below[x]) * share;
        in[0] = in[1];
        in[width + 1] = in[width];
        float* out = m_row.data();
#pragma GCC ivdep
        for (int x = 0; x < width; ++x) {
            out[2 * x] = 0.75f * in[x + 1] + 0.125f * (in[x] + in[x + 2]);
            out[2 * x + 1] = 0.5f * (in[x + 1] + in[x + 2]);
        }
        return out;
    }

private:
    std::vector<float> m_padded, m_row;
};
