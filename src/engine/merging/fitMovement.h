#pragma once

#include <QTransform>

#include <opencv2/core.hpp>

#include <vector>

// How far a small part of a picture lies from where it was expected.
struct Shift {
    cv::Vec2d place; // in pixels
    cv::Vec2d way;
    cv::Matx22d certainty; // one over the variance of the way; an edge is certain in one direction
};

// The movement of a camera that explains most of the shifts, whatever moves in front of it: a
// shift, a turn and a scale, and a change of perspective only where it shows clearly.
QTransform fitMovement(const std::vector<Shift>& shifts, cv::Size2d picture);
