#pragma once

#include "merging/mergedLight.h"

// Finds what moved between the frames. They are reduced and lie over each other, CV_32FC3; what is
// negative belongs to no frame. For each frame stands how soon a difference to the reference
// counts: 0 low, 1 medium, 2 high, negative: never.
Trust trustIn(const std::vector<cv::Mat>& reducedFrames, const std::vector<MergeFrame>& frames,
    int reference, const std::vector<int>& amounts, int reduction);
