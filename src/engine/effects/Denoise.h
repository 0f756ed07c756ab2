#pragma once

#include "effects/NoiseProfile.h"

// Removes noise and keeps edges: details that are no stronger than the picture's own noise fade.

struct DenoiseStrength {
    float luminance = 0, color = 0; // 0 to 100
    int levels = 4; // how coarse the noise is, 1 to 5; colors have one more
    int finest = 0; // level; finer noise stays
};
void denoise(Tile& tile, const NoiseProfile& noise, const DenoiseStrength& strength, double scale);
int reachOfDenoise(const DenoiseStrength& strength, double scale);
