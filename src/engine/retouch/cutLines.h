#pragma once

#include "retouch/crossingLines.h"

// A hole in a small size, before and after it was filled: CV_16UC3, and CV_8UC1 with 255 inside.
struct FilledHole {
    cv::Mat before, hole, after{};
};

// The lines that cross a hole, as they lie in full size. None if all were kept when it was filled.
std::vector<CrossingLine> cutLines(const FilledHole& small, const HoledPicture& large);
