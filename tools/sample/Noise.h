// Random fields that wood, clouds, cloth and glazes are made of.
#pragma once

#include <cmath>
#include <cstdint>
#include <glm/glm.hpp>

using glm::vec2;
using glm::vec3;

inline float hashed(int x, int y = 0, int z = 0) // 0...1
{
    // Unsigned arithmetic wraps by definition, so negative coordinates hash as well as positive
    // ones.
    uint32_t h = uint32_t(x) * 0x8da6b343u ^ uint32_t(y) * 0xd8163841u ^ uint32_t(z) * 0xcb1ab31fu;
    h = (h ^ (h >> 15)) * 0x2c1b3c6du;
    h = (h ^ (h >> 12)) * 0x297a2d39u;
    // 24 bits fit a float exactly, so the result never reaches 1.
    return float((h ^ (h >> 15)) >> 8) / 16777216.0f;
}

// Smooth, -1...1, with features one unit wide.
inline float noise(vec3 p)
{
    // floor, unlike a cast, rounds down below zero: -0.3 falls in cell -1 with f = 0.7, which
    // keeps the field unbroken there.
    const vec3 cell = glm::floor(p);
    const vec3 f = p - cell;
    const vec3 t = f * f * f * (f * (f * 6.0f - 15.0f) + 10.0f);
    const int x = int(cell.x), y = int(cell.y), z = int(cell.z);
    const auto along = [&](int dy, int dz) {
        return glm::mix(hashed(x, y + dy, z + dz), hashed(x + 1, y + dy, z + dz), t.x);
    };
    const float front = glm::mix(along(0, 0), along(1, 0), t.y);
    const float back = glm::mix(along(0, 1), along(1, 1), t.y);
    return 2 * glm::mix(front, back, t.z) - 1;
}

// Noise upon ever finer noise, about -1...1.
inline float clouded(vec3 p, int octaves, float gain = 0.5f)
{
    float sum = 0, weight = 1, total = 0;
    for (int i = 0; i < octaves; ++i) {
        sum += weight * noise(p);
        total += weight;
        weight *= gain;
        // Turning each octave by about 37 degrees keeps the grids from lining up.
        p = vec3(0.8f * p.x + 0.6f * p.z, p.y, -0.6f * p.x + 0.8f * p.z) * 2.03f + 17.3f;
    }
    // The factor allows values up to 1.5 either way; octaves must be at least 1.
    return sum / total * 1.5f;
}

// With from > to it falls: smooth(0.42, 0, x) is 1 at x = 0 and 0 from 0.42.
inline float smooth(float from, float to, float x) { return glm::smoothstep(from, to, x); }
