#pragma once

#include <opencv2/core.hpp>

// The curves of Rec. 2100: light for a value of 0 to 1. 1 is diffuse white, which such pictures
// show at 203 candela for each square meter.
double lightFromPQ(double value);
double lightFromHLG(double value);

// From 8 or 16 bits to floats; a fourth channel is alpha.
cv::Mat lightOfTelevision(const cv::Mat& pixels, double (*lightFrom)(double value));
