#pragma once

#include <QTransform>

#include <opencv2/core.hpp>

#include <stop_token>
#include <vector>

// How the camera moved between two frames of a bracket.
struct Movement {
    // From pixels of the reference to those of this frame. The origin is top left, the first pixel
    // covers 0 to 1. Exactly the identity where the camera stood still.
    QTransform toFrame;
    double likeness = 1; // correlation after alignment; below 0.5 the frame could not be aligned
};

// The movements of all frames, sorted from dark to bright, against the reference. Frames hold three
// colors, encoded for a display or as roots of light; they come as they are and reduced as far as
// reductionFor() says. Strips that are too narrow or too long to be aligned count as still. Uses
// all cores. Empty after a stop.
std::vector<Movement> movementsOnto(int reference, const std::vector<cv::Mat>& frames,
    const std::vector<cv::Mat>& reducedFrames, std::stop_token stop);
