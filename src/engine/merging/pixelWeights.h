#pragma once

#include "light/Tile.h"
#include "merging/mergedLight.h"

// What the pixels of one frame are worth.

// How full the sensor was. Beside a clipped place bright pixels are clipped in part, though they
// may not look so.
struct Fullness {
    cv::Mat values; // 0 to 1
    float most = 0;
};
Fullness fullnessOf(const Tile& values, Color inverseClipping);

// How much more each pixel of a frame counts than those of others that had to be moved.
cv::Mat preferenceOf(const MergeFrame& frame, const Tile& values, const cv::Mat& fullness);

// The share of light to add in the darkest frame. What is clipped there too is a lamp or the sun:
// nobody knows how bright, but white, and the noise of files doesn't show in it.
cv::Mat glareOf(const Tile& values, Color inverseClipping);
