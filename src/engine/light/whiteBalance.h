#pragma once

#include "light/Color.h"

#include <optional>

// The color of the light in which a photograph was taken: on the line of glowing bodies, kelvin,
// and beside it, positive towards green, so that removing it brings magenta. The tint is in units
// of the library, up to 150 either way.
struct WhitePoint {
    double temperature = 6500, tint = 0;
};

// Kelvin of a slider from -100 to 100, with 6500 in its middle; back when reversed.
double kelvinOfSlider(double value, bool reverse);

// Tint of the library as that of a slider from -100 to 100, or back when not forward.
double percentsTint(double tint, bool forward);

// For linear light: what that white point lit as at 6500 kelvin.
Matrix balanceOf(WhitePoint white);

// The white point that makes this linear light grey. None for light that is no lamp's: too dark or
// too far from the line.
std::optional<WhitePoint> whitePointOf(Color light);
