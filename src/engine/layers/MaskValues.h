#pragma once

#include "layers/PictureState.h"

// What a render mixes by: the mask with its feather and density, for a rectangle of the picture at
// the scale of the render. CV_32FC1, 0 to 1. Quick enough for every tile, from any thread.
cv::Mat maskValues(const MaskState& mask, QRect rect, const Place& place);
