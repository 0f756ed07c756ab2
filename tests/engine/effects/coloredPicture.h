#pragma once

#include "light/Tile.h"

// A picture of display values by place, 0 to 1 over both sides, with the origin at the top left.
template <class F> Tile coloredPicture(int width, int height, F color)
{
    Tile tile(QRect(0, 0, width, height));
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const Color c = color((x + 0.5f) / width, (y + 0.5f) / height);
            tile.row(0, y)[x] = c.r;
            tile.row(1, y)[x] = c.g;
            tile.row(2, y)[x] = c.b;
        }
    return tile;
}

inline Color colorAt(const Tile& tile, int x, int y)
{
    return {tile.row(0, y)[x], tile.row(1, y)[x], tile.row(2, y)[x]};
}

inline double meanDifference(const Tile& a, const Tile& b)
{
    double sum = 0;
    for (int channel = 0; channel < 3; ++channel)
        sum += cv::norm(a.planes[channel], b.planes[channel], cv::NORM_L1)
            / double(a.planes[channel].total());
    return sum / 3;
}
