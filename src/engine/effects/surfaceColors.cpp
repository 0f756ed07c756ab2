#include "effects/surfaceColors.h"

#include "light/TileColors.h"
#include "light/forRows.h"

#include <opencv2/imgproc.hpp>

// Three planes of one size.
static void averageAround(Tile& map, int radius)
{
    tbb::parallel_for(0, 3, [&](int plane) {
        cv::blur(map.planes[plane], map.planes[plane], {2 * radius + 1, 2 * radius + 1}, {-1, -1},
            cv::BORDER_REFLECT);
    });
}

VECTORIZED static void readColors(Tile& map)
{
    convert(map, TileColors::Encoded, TileColors::Perceptual);
    forEachPixel(map, [](Color c) { return Color{c.g * c.g + c.b * c.b, c.g, c.b}; });
}

// From means around each pixel. Where colors hardly vary, it is their mean that counts.
VECTORIZED static void fitColors(Tile& map)
{
    constexpr float weak = 0.0006f; // variance of noise and of the squares of a JPEG
    forEachPixel(map, [](Color mean) {
        const float variance = std::max(mean.r - mean.g * mean.g - mean.b * mean.b, 0.f);
        const float own = variance * variance / (variance * variance + weak * weak);
        return Color{own, (1 - own) * mean.g, (1 - own) * mean.b};
    });
}

Tile surfaceLines(const EffectInput& input)
{
    constexpr double reach = 12; // from the middle of a square to beyond its edge, at full size
    const double share = std::min(1., 512. / std::max(input.map.width(), input.map.height()));
    Tile map;
    tbb::parallel_for(0, 3, [&](int plane) { // quicker than exact means, and good enough here
        cv::resize(input.map.planes[plane], map.planes[plane], {}, share, share);
    });
    forPartsOf(map, readColors);
    const int radius = std::max(1, int(std::lround(reach * share * input.mapPlace.scale)));
    averageAround(map, radius);
    forPartsOf(map, fitColors);
    averageAround(map, radius);
    return map;
}
