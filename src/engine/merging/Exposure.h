#pragma once

#include <opencv2/core.hpp>

// One frame of a bracket as its file holds it.
struct Exposure {
    cv::Mat
        pixels; // CV_8UC3, CV_16UC3 or CV_32FC3: red, green, blue; stored orientation, top first
    bool isLinear = false; // light of a sensor (camera files); else display values, encoded
    double stops = 0; // against the middle frame, as good as it is known; 0 for all: unknown
};
