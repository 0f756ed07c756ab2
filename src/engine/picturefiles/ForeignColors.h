#pragma once

#include "picturefiles/StoredPicture.h"

// Colors that no ColorProfile holds: inks of a press, and devices whose profile leads only away
// from them. They become working colors of 16 bits, still with their alpha. Nothing where the
// profile doesn't fit.
std::optional<cv::Mat> workingPixelsFromProfile(const StoredPicture& picture);

// Inks without a profile, in colors of sRGB.
cv::Mat sRGBPixelsFromInk(const StoredPicture& picture);
