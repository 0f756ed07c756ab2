#pragma once

#include "merging/LightCurve.h"

#include <opencv2/core.hpp>

// How many of the values of a reduced frame lie at each step of a curve.
using ToneCounts = std::array<int, LightCurve::steps + 1>;
ToneCounts tonesOf(const cv::Mat& reducedFrame);

// Values that make two frames look as if both had got as much light as the brighter one. What is
// clipped there is as flat in the darker one then, so that even the edges of it can be compared.
struct EqualTones {
    LightCurve ofDarker, ofBrighter;
};
EqualTones equalTones(const ToneCounts& darker, const ToneCounts& brighter);
