#pragma once

#include "merging/mergedLight.h"

// Where the reference is clipped and stands alone: Trust::beyondReference. The reduced frames lie
// over each other, and for each one stands where it can be trusted.
cv::Mat beyondReference(const std::vector<cv::Mat>& reducedFrames,
    const std::vector<MergeFrame>& frames, int reference, const std::vector<cv::Mat>& trust);
