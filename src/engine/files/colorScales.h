#pragma once

#include "files/Mosaic.h"

// Lenses draw red and blue a little larger or smaller than green.
struct ColorScales {
    double red = 1, blue = 1; // 1.001: a thousandth larger
};

// As the picture itself shows them; 1 where it doesn't.
ColorScales measuredColorScales(const Mosaic& mosaic);
