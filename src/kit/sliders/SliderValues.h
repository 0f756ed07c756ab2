#pragma once

#include <cmath>

// The ends of a slider and the value that a reset gives.
struct SliderValues {
    int min, max, def;

    double clamped(double value) const // what is no number gives max
    {
        return std::fmax(min, std::fmin(max, value));
    }

    // Moves value to where it is wanted, or to the nearest end. False when it is there already.
    bool move(double& value, double wanted) const
    {
        if (value == wanted)
            return false;
        value = clamped(wanted);
        return true;
    }
};
