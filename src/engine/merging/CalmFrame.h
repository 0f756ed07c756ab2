#pragma once

#include <opencv2/core.hpp>

// A reduced frame as it is compared with others. In the dark one pixel tells little, several
// together tell much more.
struct CalmFrame {
    cv::Mat values; // CV_32FC3
    cv::Mat noise; // CV_32FC1, by how much they may be wrong
    cv::Mat detail; // CV_32FC1, by how much pixels usually differ from those around them
};
CalmFrame calmFrame(const cv::Mat& reducedFrame, int reduction);

// Whether the frame is dark at a place where the other one shows no detail, 0 to 1.
float evenDark(const CalmFrame& frame, const CalmFrame& other, int place);
