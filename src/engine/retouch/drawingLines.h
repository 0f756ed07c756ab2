#pragma once

#include "retouch/cutLines.h"

// Draws lines through the hole that they cross, with what lies close beside them. Size is that of
// the pixels in which they were found. Gives what is left of the hole.
cv::Mat drawLines(
    cv::Mat& pixels, const cv::Mat& hole, const std::vector<CrossingLine>& lines, float size);
