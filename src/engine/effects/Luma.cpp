#include "effects/Luma.h"

VECTORIZED cv::Mat lumaOf(const Tile& tile)
{
    cv::Mat luma(tile.height(), tile.width(), CV_32FC1);
    for (int y = 0; y < tile.height(); ++y) {
        const float* __restrict r = tile.row(0, y);
        const float* __restrict g = tile.row(1, y);
        const float* __restrict b = tile.row(2, y);
        float* __restrict to = luma.ptr<float>(y);
        for (int x = 0; x < tile.width(); ++x)
            to[x] = split({r[x], g[x], b[x]}).y;
    }
    return luma;
}

VECTORIZED void setLuma(Tile& tile, const cv::Mat& luma)
{
    for (int y = 0; y < tile.height(); ++y) {
        const float* __restrict wanted = luma.ptr<float>(y);
        float* __restrict r = tile.row(0, y);
        float* __restrict g = tile.row(1, y);
        float* __restrict b = tile.row(2, y);
        for (int x = 0; x < tile.width(); ++x) {
            const float change = wanted[x] - split({r[x], g[x], b[x]}).y;
            r[x] += change;
            g[x] += change;
            b[x] += change;
        }
    }
}
