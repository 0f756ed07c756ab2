// The traced picture, its noise filter and the three photographs of it.
#pragma once

#include "Tracer.h"

#include <filesystem>

struct Picture {
    int width = 0, height = 0;
    std::vector<Pixel> pixels; // rows from the top
    std::vector<float> variance; // of each pixel's brightness

    size_t at(int x, int y) const { return size_t(y) * size_t(width) + size_t(x); }
};

Picture traced(const Tracer&, int width, int samples);

// Evens out what the tracer left to chance, within surfaces and not across their textures.
void removeNoise(Picture&);

// Writes the dark, the middle and the bright photograph, two stops apart.
void photograph(const Picture&, const std::filesystem::path& folder);
