#pragma once

#include "light/Color.h"

#include <QRect>
#include <QTransform>

#include <opencv2/core.hpp>

#include <array>

// A rectangle of the picture while it is worked on: one plane of floats for each channel. Copies
// share their planes, as those of cv::Mat do; clone() makes a new set.
struct Tile {
    QPoint origin; // of its first pixel, in the whole uncropped picture at the scale of this render
    std::array<cv::Mat, 3> planes; // CV_32FC1, red, green and blue, all of one size

    Tile() = default;
    explicit Tile(QRect rect);

    int width() const { return planes[0].cols; }
    int height() const { return planes[0].rows; }
    QRect rect() const { return {origin, QSize(width(), height())}; }
    float* row(int channel, int y) { return planes[channel].ptr<float>(y); }
    const float* row(int channel, int y) const { return planes[channel].ptr<float>(y); }

    Tile inside(QRect rect) const; // the same memory
    Tile clone() const;
};

// Where the pixels of a tile lie. All origins are top left.
struct Place {
    double scale = 1; // pixels of this render for one of the full-size picture
    QSize pictureSize; // the whole uncropped picture, in pixels of this render
    QSizeF croppedSize; // the cropped picture, likewise
    QTransform toCropped; // from pixels of the whole picture to those of the cropped one
    int orientation = 1; // EXIF: how all of this is turned to be looked at

    double longerSide() const { return std::max(pictureSize.width(), pictureSize.height()); }
    Place seen() const; // the same, but the cropped picture lies as it is looked at
    bool isTurnOf(const Place& other) const; // a flip is none
    // From pixels of its cropped picture to those of another one, of the same size.
    QTransform toCroppedOf(const Place& other) const
    {
        return toCropped.inverted() * other.toCropped;
    }
};

// Replaces every pixel by f(color). Call it from a VECTORIZED function.
template <class F> [[gnu::always_inline]] inline void forEachPixel(Tile& tile, F f)
{
    const int width = tile.width();
    for (int y = 0; y < tile.height(); ++y) {
        float* __restrict r = tile.row(0, y);
        float* __restrict g = tile.row(1, y);
        float* __restrict b = tile.row(2, y);
#pragma GCC ivdep
        for (int x = 0; x < width; ++x) {
            const Color c = f(Color{r[x], g[x], b[x]});
            r[x] = c.r;
            g[x] = c.g;
            b[x] = c.b;
        }
    }
}

// The same in two steps for each row: number(color), then f(color, number). A formula that is too
// long for one loop makes the processor wait for itself.
template <class Number, class F>
[[gnu::always_inline]] inline void forEachPixelInSteps(Tile& tile, Number number, F f)
{
    const int width = tile.width();
    std::vector<float> buffer(width);
    float* __restrict numbers = buffer.data();
    for (int y = 0; y < tile.height(); ++y) {
        float* __restrict r = tile.row(0, y);
        float* __restrict g = tile.row(1, y);
        float* __restrict b = tile.row(2, y);
#pragma GCC ivdep
        for (int x = 0; x < width; ++x)
            numbers[x] = number(Color{r[x], g[x], b[x]});
#pragma GCC ivdep
        for (int x = 0; x < width; ++x) {
            const Color c = f(Color{r[x], g[x], b[x]}, numbers[x]);
            r[x] = c.r;
            g[x] = c.g;
            b[x] = c.b;
        }
    }
}

// The same with the pixel's center in the cropped picture: f(color, x, y).
template <class F>
[[gnu::always_inline]] inline void forEachPlacedPixel(Tile& tile, const Place& place, F f)
{
    const int width = tile.width();
    const float xx = place.toCropped.m11(), xy = place.toCropped.m12();
    for (int y = 0; y < tile.height(); ++y) {
        const QPointF start
            = place.toCropped.map(QPointF(tile.origin.x() + 0.5, tile.origin.y() + y + 0.5));
        const float startX = start.x(), startY = start.y();
        float* __restrict r = tile.row(0, y);
        float* __restrict g = tile.row(1, y);
        float* __restrict b = tile.row(2, y);
#pragma GCC ivdep
        for (int x = 0; x < width; ++x) {
            const Color c = f(Color{r[x], g[x], b[x]}, startX + xx * x, startY + xy * x);
            r[x] = c.r;
            g[x] = c.g;
            b[x] = c.b;
        }
    }
}
