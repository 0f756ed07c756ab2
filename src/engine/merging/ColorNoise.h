#pragma once

#include <opencv2/core.hpp>

#include <stop_token>

// A frame of 16 bits without colored specks; its brightness stays as it is. Uses all cores.
cv::Mat withoutColorNoise(const cv::Mat& pixels, std::stop_token stop);
