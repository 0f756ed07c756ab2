#pragma once

#include "light/Color.h"

#include <opencv2/core.hpp>

#include <array>

// What a sensor saw through a checkered filter: each pixel knows one color of three, in squares of
// two by two with two greens on a diagonal.
struct Mosaic {
    cv::Mat numbers; // CV_16UC1
    int redColumn = 0, redRow = 0; // of the first red pixel, 0 or 1
    std::array<std::array<float, 2>, 2> black = {}; // by row and column in the square
    float white = 65535; // the number that stands for the light of 1
    Color full{1, 1, 1}; // the light at which each color is clipped
    Color whiteBalance{1, 1, 1}; // the smallest is 1

    int colorAt(int row, int column) const // 0 red, 1 green, 2 blue
    {
        return ((row & 1) != redRow) + ((column & 1) != redColumn);
    }
};

// Some sensors are full below the number that their maker gives: the light at which each color
// piles up in this picture, 1 where it doesn't.
Color lightWhenFull(const Mosaic& mosaic);

// All three colors everywhere, after white balance: interleaved 16 bits, of which the largest
// stands for the largest factor of the white balance. Where a color is clipped, its light comes
// from the others. A reduction of 2, 4 or 8 gives the mean of as many pixels each way. Uses all
// cores.
void demosaic(const Mosaic& mosaic, int reduction, cv::Mat& colors);
cv::Size sizeAfter(int reduction, cv::Size size);
