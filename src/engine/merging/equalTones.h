#pragma once

#include "merging/LightCurve.h"

#include <opencv2/core.hpp>

// Values that make two frames look as if both had got as much light as the brighter one. What is
// clipped there is as flat in the darker one then, so that even the edges of it can be compared.
struct EqualTones {
    LightCurve ofDarker, ofBrighter;
};
EqualTones equalTones(const cv::Mat& darker, const cv::Mat& brighter);
