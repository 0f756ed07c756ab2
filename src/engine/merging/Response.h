#pragma once

#include "merging/LightCurve.h"

#include <vector>

// How the light of the scene became the numbers of each frame of a bracket.
struct Response {
    std::vector<LightCurve> curves; // light of each frame, 1 for the largest value
    std::vector<double> stops; // more light than the reference got
};

// What is known of a bracket before its pixels are compared.
struct KnownResponse {
    std::vector<LightCurve> curves; // of each frame, as its file tells
    std::vector<double> stops; // empty: unknown
    bool isExact = false; // numbers of a sensor, no camera has improved them
    int reference = 0;
};

// Compares reduced frames that lie over each other, CV_32FC3, sorted from dark to bright; negative
// values belong to no frame.
Response responseOf(const std::vector<cv::Mat>& frames, const KnownResponse& known);
