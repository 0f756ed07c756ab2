#pragma once

#include "merging/LightCurve.h"

#include <QTransform>

#include <stop_token>
#include <vector>

// A frame with all that is known of it.
struct MergeFrame {
    cv::Mat pixels;
    std::array<QTransform, 3> toFrame; // for each color, from pixels of the reference
    const LightCurve* curve = nullptr; // light of the frame, 1 for the largest value
    Color gain{1, 1, 1}; // brings its colors to those of the reference
    Color clippedFrom{1, 1, 1}; // the values at which its colors are full
    double stops = 0; // more light than the reference got
    bool isDarkest = false;
    float leastWeight = 0; // what it counts where all frames are clipped
    float advantage = 0; // its additional share where noise can't be seen, more in fine detail
};

// Where something moved in the dark, so that only frames that got little light tell of it.
struct DuskPlaces {
    cv::Mat share; // CV_32FC1, 0 to 1, of the size of the reduced frames; empty: nowhere
    std::array<LightCurve, 3> asOthersTell{}; // for each color, from root of light to root of light
};

// Where frames can't be trusted, on a reduced picture.
struct Trust {
    int reduction = 1;
    std::vector<cv::Mat> ofFrames; // CV_32FC1, 0 to 1; an empty one is 1 everywhere

    // Where the reference is clipped and no other frame can help: the stops by which each color
    // went beyond it nearby, and how much that counts. CV_32FC4; empty: nowhere.
    cv::Mat beyondReference;

    DuskPlaces dusk;
};

// From the first of these values on a pixel counts less, from the second on nothing.
inline constexpr float nearlyFull = 0.82f, firstClipped = 0.98f;

// How much a pixel tells of the light: nothing when it is clipped, much when it got much light.
// Value and light are those of its largest color, against where that is full. The next darker frame
// takes over slowly: where they differ, as water does, the noise of files would decide between
// them.
inline float weightOfPixel(float value, float light, float time)
{
    const float room = 1 - smoothstep(nearlyFull, firstClipped, value);
    return room * room * time * (0.02f + smoothstep(0, 0.02f, light));
}

// The light of the scene in the colors of the reference, CV_16FC3: 1 is the largest that the
// reference could record. Empty after a stop.
cv::Mat mergedLight(
    const std::vector<MergeFrame>& frames, int reference, const Trust& trust, std::stop_token stop);
