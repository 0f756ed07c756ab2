#pragma once

#include <opencv2/core.hpp>

#include <array>

// The filter (1, 4, 6, 4, 1)/16 with its taps some pixels apart. It is alike on both sides: a
// center, and pairs of pixels around it.
struct SplineTaps {
    float center = 1;
    int pairs = 2; // 2 for whole distances, else 4
    std::array<int, 4> offset{};
    std::array<float, 4> weight{};

    SplineTaps() = default;
    explicit SplineTaps(float distance);
    int reach() const;
};

// Filters in both directions, mirrored at the edges. The plane keeps what the filter takes away.
void splitBySpline(cv::Mat& plane, const SplineTaps& taps, cv::Mat& smoothed);
