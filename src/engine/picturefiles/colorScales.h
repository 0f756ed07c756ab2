#pragma once

#include "picturefiles/Mosaic.h"

#include <functional>

// Lenses draw red and blue a little larger or smaller than green.
struct ColorScales {
    double red = 1, blue = 1; // 1.001: a thousandth larger
};

// As the picture itself shows them; 1 where it doesn't.
ColorScales measuredColorScales(const Mosaic& mosaic);

// The same for any picture. It is read in squares of two by two pixels, each color in a plane of
// floats; red lies that far from the middle of its square, and blue opposite.
using ReadSquares = std::function<std::array<cv::Mat, 3>(cv::Rect squares)>; // for any thread
ColorScales measuredColorScales(cv::Size squares, cv::Point2d red, const ReadSquares& read);
