#pragma once

#include <opencv2/core.hpp>

#include <stop_token>

// Fills the hole of a picture with patches from around it, so that texture, lines and shades go on.
// Pixels are CV_16UC3 display values, the hole CV_8UC1 with 255 inside. False when too little lies
// around it, or after a cancel.
bool fillHole(cv::Mat& pixels, const cv::Mat& hole, std::stop_token stop);
