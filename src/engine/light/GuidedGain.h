#pragma once

#include "light/Tile.h"

#include <utility>

// A gain in stops that was found on the map of a picture, brought to its pixels at any size so that
// edges stay sharp ("Fast Guided Filter"): close to each place it depends on the pixel's own stops
// along a line.
class GuidedGain {
public:
    struct Limits {
        float variance = 0.005f; // of the stops, below which the gain is simply averaged
        float lowestSlope = -0.9f, highestSlope = 4;
    };
    struct Line {
        float slope = 0, offset = 0;

        // What the light of a pixel is multiplied by.
        float factor(float stops) const { return fastExp2(slope * stops + offset); }
    };

    GuidedGain(const cv::Mat& stops, const cv::Mat& gain); // CV_32FC1 of one size
    GuidedGain(const cv::Mat& stops, const cv::Mat& gain, const Limits& limits);

    void applyToDisplayValues(const Place&, Tile&) const;
    void applyToLight(const Place&, Tile&) const; // of a display

    // The lines along the rows of one tile.
    class Rows {
    public:
        Rows(const GuidedGain&, const Place&, const Tile&);
        [[gnu::always_inline]] inline void moveTo(int y); // row of the tile
        Line at(int x) const { return {m_slope[x], m_offset[x]}; }

    private:
        // A row of the map as wide as the tile; it serves several rows there.
        struct WideRow {
            int number = -1;
            std::vector<float> slope, offset;
        };
        [[gnu::always_inline]] inline const WideRow& wideRow(int number);
        [[gnu::always_inline]] inline void widen(const float* row, std::vector<float>& to);

        const GuidedGain& m_gain;
        double m_rowsPerPixel = 0, m_top = 0;
        std::vector<int> m_column; // of the map, for each pixel of the tile
        std::vector<float> m_share; // of the column to its right
        WideRow m_wide[2];
        std::vector<float> m_slope, m_offset; // for each pixel of the row
    };

private:
    cv::Mat m_slope, m_offset;
};

inline void GuidedGain::Rows::widen(const float* row, std::vector<float>& to)
{
    const int width = m_column.size(), last = m_gain.m_slope.cols - 1;
    to.resize(width);
    const int* column = m_column.data();
    const float* toRight = m_share.data();
    float* __restrict wide = to.data();
#pragma GCC ivdep
    for (int x = 0; x < width; ++x)
        wide[x] = mix(row[column[x]], row[std::min(column[x] + 1, last)], toRight[x]);
}

inline const GuidedGain::Rows::WideRow& GuidedGain::Rows::wideRow(int number)
{
    WideRow& row = m_wide[number % 2];
    if (std::exchange(row.number, number) != number) {
        widen(m_gain.m_slope.ptr<float>(number), row.slope);
        widen(m_gain.m_offset.ptr<float>(number), row.offset);
    }
    return row;
}

inline void GuidedGain::Rows::moveTo(int y)
{
    const int width = m_column.size(), last = m_gain.m_slope.rows - 1;
    const float place = clamped((y + 0.5) * m_rowsPerPixel + m_top, 0, last);
    const float share = place - int(place);
    const WideRow &above = wideRow(int(place)), &below = wideRow(std::min(int(place) + 1, last));
    const float *slopeAbove = above.slope.data(), *slopeBelow = below.slope.data();
    const float *offsetAbove = above.offset.data(), *offsetBelow = below.offset.data();
    float* __restrict slope = m_slope.data(), * __restrict offset = m_offset.data();
#pragma GCC ivdep
    for (int x = 0; x < width; ++x) {
        slope[x] = mix(slopeAbove[x], slopeBelow[x], share);
        offset[x] = mix(offsetAbove[x], offsetBelow[x], share);
    }
}

// Replaces every pixel by f(color, factor of its light). stops(color) are those that the gain goes
// by. Call it from a VECTORIZED function.
template <class Stops, class F>
[[gnu::always_inline]] inline void forEachGuidedPixel(
    Tile& tile, const Place& place, const GuidedGain& gain, Stops stops, F f)
{
    const int width = tile.width();
    std::vector<float> buffer(width);
    float* __restrict factors = buffer.data();
    GuidedGain::Rows rows(gain, place, tile);
    for (int y = 0; y < tile.height(); ++y) {
        rows.moveTo(y);
        float* __restrict r = tile.row(0, y);
        float* __restrict g = tile.row(1, y);
        float* __restrict b = tile.row(2, y);
#pragma GCC ivdep
        for (int x = 0; x < width; ++x)
            factors[x] = rows.at(x).factor(stops(Color{r[x], g[x], b[x]}));
#pragma GCC ivdep
        for (int x = 0; x < width; ++x) {
            const Color c = f(Color{r[x], g[x], b[x]}, factors[x]);
            r[x] = c.r;
            g[x] = c.g;
            b[x] = c.b;
        }
    }
}
