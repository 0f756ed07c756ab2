#pragma once

#include "layers/PictureState.h"

// What a render mixes by: the mask with its feather and density, for a rectangle of the render,
// CV_32FC1, 0 to 1. The transform leads to pixels of the canvas, top left origin; it only scales
// and moves. Quick enough for every tile, from any thread.
cv::Mat maskValues(const MaskState& mask, QRect rect, const QTransform& toCanvas);
