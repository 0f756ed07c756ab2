#pragma once

#include "light/Tile.h"

// What the planes of a tile hold.
enum class TileColors {
    Encoded, // red, green and blue as a display gets them, 0 to 1
    Light, // the same, linear
    Perceptual, // OKLab of this light
};

void convert(Tile&, TileColors from, TileColors to);

// Replaces every pixel of a perceptual tile by f(color). Call it from a VECTORIZED function.
template <class F> [[gnu::always_inline]] inline void forEachOKLab(Tile& tile, F f)
{
    forEachPixel(tile, [f](Color planes) {
        const OKLab color = f(OKLab{planes.r, planes.g, planes.b});
        return Color{color.l, color.a, color.b};
    });
}
