#pragma once

#include "picturefiles/colorScales.h"

// How much larger the lens drew red and blue than green, for pictures that are no camera files; 1
// where it can't be seen.
ColorScales measuredColorScales(const cv::Mat& pixels);
