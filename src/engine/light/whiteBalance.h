#pragma once

#include "light/Color.h"

#include <optional>

// The color of the light in which a photograph was taken: on the line of glowing bodies, kelvin,
// and beside it, positive towards green, so that removing it brings magenta. The tint goes from
// -150 to 150, in units of 1/3000 of chromaticity (CIE 1960).
struct WhitePoint {
    double temperature = 6500, tint = 0;
};

// Kelvin of a slider from -100 to 100, with 6500 in its middle; back when reversed.
double kelvinOfSlider(double value, bool reverse);

// Tint of a WhitePoint as that of a slider from -100 to 100, or back when not forward.
double percentsTint(double tint, bool forward);

// For linear light: gives things lit by that white point their colors at 6500 kelvin.
Matrix balanceOf(WhitePoint white);

// The white point that makes this linear light grey. None for light that is no lamp's: too dark or
// too far from the line.
std::optional<WhitePoint> whitePointOf(Color light);
