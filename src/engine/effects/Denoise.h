#pragma once

#include "pictures/Tile.h"

#include <array>
#include <span>

// Removes noise and keeps edges: details that are no stronger than the picture's own noise fade.

// Deviation of the noise in full-size pixels, of the brightness and the two color differences of
// LumaSplit, for eight steps of brightness from black to white.
struct NoiseProfile {
    using Steps = std::array<float, 8>;
    std::array<Steps, 3> planes{};
};
NoiseProfile measuredNoise(std::span<const Tile> fullSizeSamples);

struct DenoiseStrength {
    float luminance = 0, color = 0; // 0 to 100
    int levels = 4; // how coarse the noise is, 1 to 5; colors have one more
};
void denoise(Tile& tile, const NoiseProfile& noise, const DenoiseStrength& strength, double scale);
int reachOfDenoise(const DenoiseStrength& strength, double scale);
