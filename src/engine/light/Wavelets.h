#pragma once

#include <QPoint>

#include <opencv2/core.hpp>

#include <functional>
#include <span>

// Planes of floats taken apart into levels of detail, from fine to coarse, and put together again.
// Level j is what the filter (1, 4, 6, 4, 1)/16 takes away when its taps lie 2^j pixels of the
// full-size picture apart ("A trous" wavelets with the cubic B-spline).

struct WaveletLevel {
    int number = 0; // 0 is the finest of the full-size picture
    float distance = 1; // between the taps, in pixels of the planes that are given
    float noise = 0; // deviation that white noise of deviation 1 in the full-size picture has here
};

// Changes the details of all planes, which belong together, in place. The smoothed planes are what
// is left after this level.
using DetailWork = std::function<void(
    const WaveletLevel&, std::span<cv::Mat> details, std::span<const cv::Mat> smoothed)>;

// Lets the work change each level. Levels that a picture at this scale can't hold are left out.
// Coarse levels are worked on at half, a quarter, ... of the size, on the same pixels wherever a
// tile begins: the origin is that of the planes in the whole picture. Edges are mirrored.
void changeDetails(
    std::span<cv::Mat> planes, QPoint origin, double scale, int levels, const DetailWork& work);

// How many pixels around it a pixel depends on; what lies further away can't be seen in it.
int reachOfWavelets(int levels, double scale);
