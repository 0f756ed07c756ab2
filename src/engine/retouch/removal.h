#pragma once

#include <opencv2/core.hpp>

#include <stop_token>

// Takes marked things out of a picture: what surrounds them goes on in their place. Pixels are
// CV_16UC3 display values, marks CV_8UC1 with 255 inside; nothing else is touched. False when too
// little is left to take from, or after a cancel: then some are filled and some are not. Any
// thread, always with the same result.
bool removeMarked(cv::Mat& pixels, const cv::Mat& marks, std::stop_token stop = {});
