#pragma once

#include <opencv2/core.hpp>

#include <optional>

// What the bright part of a scene is, each 0 to 1.
struct BrightPart {
    float isWindow = 0; // of a room that is darker
    float isSky = 0; // over all of the scene

    // Takes the tones in stops as CV_32FC1, the EXIF orientation in which they are stored, and how
    // much light there is at tone 0 as light meters tell it, if it is known.
    static BrightPart of(
        const cv::Mat& stops, int orientation = 1, std::optional<float> lightValue = {});
};
