// The evening outside: sun, clouds, hills and the bay, painted once on a map of directions.
#pragma once

#include "Noise.h"

#include <vector>

class Sky {
public:
    explicit Sky(int pixelsPerDegree);

    vec3 light(vec3 direction) const; // without the sun's disk
    vec3 sunDisk(vec3 direction) const;

    static const vec3 toSun;
    static const vec3 sunshine; // on a surface that faces the sun
    static constexpr float kSunRadius = 0.0058f; // radians, with some haze around it

private:
    vec3& pixel(int x, int y) { return m_pixels[size_t(y) * size_t(m_width) + size_t(x)]; }

    int m_width, m_height;
    std::vector<vec3> m_pixels;
};
