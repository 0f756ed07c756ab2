#pragma once

#include <opencv2/core.hpp>

// Fills the hole with the pixels that lie at these offsets, CV_32SC2, and shades them so that no
// seam shows between parts from different places, nor around the hole.
void moveInto(cv::Mat& pixels, const cv::Mat& hole, const cv::Mat& offsets);
