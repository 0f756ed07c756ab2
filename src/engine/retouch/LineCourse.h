#pragma once

#include "retouch/crossingLines.h"

// Pixel by pixel along a line: through the hole, and some way outside at both ends.
struct LineCourse {
    std::vector<cv::Point2f> places, rights;
    int outside = 0; // pixels at each end

    LineCourse(const CrossingLine& line, float size); // of the pixels in which it was found

    int length() const { return int(places.size()); }
    cv::Point2f at(float along, float across) const;
};
