#pragma once

#include "layers/PictureState.h"

// What a render mixes by: the mask with its feather and density, for a rectangle of its pixels.
// They lie in the canvas as the transform tells, which scales and moves, top left origin. CV_32FC1,
// 0 to
// 1. Quick enough for every tile, from any thread.
cv::Mat maskValues(const MaskState& mask, QRect rect, const QTransform& toCanvas);
