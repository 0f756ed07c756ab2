#pragma once

#include "pictures/ColorProfile.h"

#include <array>

// How much light stands behind the values of a frame, from a table.
struct LightCurve {
    static constexpr int steps = 1020; // numbers of 8 bits fall on its points
    std::array<float, steps + 2> light{};

    template <class F> static LightCurve fromFunction(F light)
    {
        LightCurve curve;
        for (int i = 0; i <= steps; ++i)
            curve.light[i] = light(float(i) / steps);
        curve.light[steps + 1] = curve.light[steps];
        return curve;
    }

    float operator()(float value) const // 0 to 1
    {
        const float place = clamped(value) * steps;
        const int index = int(place);
        return light[index] + (light[index + 1] - light[index]) * (place - index);
    }

    void findLight(const float* values, float* found, int count) const; // the same for a row
};

// What the numbers of a profile mean, as far as a curve and three primaries tell.
struct LightOfProfile {
    LightCurve curve;
    Matrix toWorking;

    explicit LightOfProfile(const ColorProfile& profile);
};
