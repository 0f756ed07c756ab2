#pragma once

#include "light/Tile.h"

#include <array>
#include <span>

// How strong the noise of a picture is, in its brightness and in the two color differences of
// LumaSplit. Cameras and JPEG files smooth it, so coarse noise is stronger than the fine one tells.
struct NoiseProfile {
    struct Plane {
        std::array<float, 8> deviation{}; // in full-size pixels, from dark to bright
        std::array<float, 5> coarseness{1, 1, 1, 1, 1}; // for each level, against white noise
    };
    std::array<Plane, 3> planes;
};

// Phones and small cameras smooth the fine noise of colors, and leave coarse one that is stronger by
// this factor.
constexpr float blotchesOfPhones = 2;

// Measured where the picture is flattest.
NoiseProfile measuredNoise(std::span<const Tile> fullSizeSamples, float blotches = 1);

void splitLuma(Tile& tile); // into the planes of LumaSplit
void joinLuma(Tile& tile);
