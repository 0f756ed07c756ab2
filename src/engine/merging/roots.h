#pragma once

#include <opencv2/core.hpp>

// Light of a sensor, in 16 bits, as its root. Noise is even there, and what is moved gets no rims.
void takeRoots(cv::Mat& light);
