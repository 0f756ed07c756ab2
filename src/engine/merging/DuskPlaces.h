#pragma once

#include "merging/mergedLight.h"

// Where something moved in the dark, only frames that got little light can be trusted. Beside
// places that long exposures tell of, their noise shows, and their black has a color of its own.

DuskPlaces duskPlacesIn(const std::vector<cv::Mat>& reducedFrames,
    const std::vector<MergeFrame>& frames, int reference, const std::vector<cv::Mat>& trust);

// Calms these places of the merged light and gives them the tones of the longer exposures.
void calmDusk(
    cv::Mat& light, const MergeFrame& reference, const Trust& trust, std::stop_token stop);
