#pragma once

#include "pictures/ColorProfile.h"

// A new picture in another profile and depth: 8 or 16 bits or 32 for float. Masks, which have one
// channel, only change their depth. Runs on all cores.
cv::Mat convertedPixels(
    const cv::Mat& pixels, const ColorProfile::Ref& from, const ColorProfile::Ref& to, int depth);

int depthOfPixels(const cv::Mat& pixels);

// Calls f with ranges of rows, side by side, each small enough to stay in a core's cache.
void forEachStrip(const cv::Mat& pixels, const std::function<void(cv::Range rows)>& f);

// Values of 0 to 1 for each channel of some rows.
Tile tileOfRows(const cv::Mat& pixels, cv::Range rows);
