#pragma once

#include "effects/Effect.h"
#include "effects/wideMaps.h"

// For effects that treat each hue in its own way. Noise and the squares of a JPEG give the pixels
// of one surface different hues, so that by their own they would drift apart.

// How the color of a surface follows from that of a pixel on it: a map to be enlarged.
Tile surfaceLines(const EffectInput& input);

// Edges between colors stay crisp. The line is what the enlarged map holds at the pixel.
inline OKLab surfaceColor(OKLab pixel, Color line)
{
    return {pixel.l, line.r * pixel.a + line.g, line.r * pixel.b + line.b};
}
