#pragma once

#include "light/Tile.h"

// Small pictures of the whole that hold what changes only slowly over it, like a wide blur, and how
// they are laid over tiles of any size.

// The map with a longer side of at most this.
Tile reduced(const Tile& map, int longerSide);

// What one plane of a map holds at the pixels of a part of the picture, with smooth curves between
// its own pixels.
cv::Mat enlarged(const cv::Mat& map, const Place& place, QRect part);
Tile enlarged(const Tile& map, const Place& place, QRect part);

// How a value depends on a guide, like the brightness, around each pixel: slope · guide + offset.
// At a larger size it follows the edges of the guide there ("Fast Guided Filter").
struct Lines {
    cv::Mat slope, offset;
};

// Fitted within boxes. Where the guide varies less than this, the value hardly follows it.
Lines linesOver(const cv::Mat& guide, const cv::Mat& values, int radius, double variance);
Lines enlarged(const Lines& map, const Place& place, QRect part);

// Replaces every pixel by f(color, what the other tile holds there). Both are of one size. Call it
// from a VECTORIZED function.
template <class F>
[[gnu::always_inline]] inline void forEachPixelWith(Tile& tile, const Tile& other, F f)
{
    const int width = tile.width();
    for (int y = 0; y < tile.height(); ++y) {
        float* __restrict r = tile.row(0, y);
        float* __restrict g = tile.row(1, y);
        float* __restrict b = tile.row(2, y);
        const float *otherR = other.row(0, y), *otherG = other.row(1, y), *otherB = other.row(2, y);
#pragma GCC ivdep
        for (int x = 0; x < width; ++x) {
            const Color c = f(Color{r[x], g[x], b[x]}, Color{otherR[x], otherG[x], otherB[x]});
            r[x] = c.r;
            g[x] = c.g;
            b[x] = c.b;
        }
    }
}
