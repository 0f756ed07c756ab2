#pragma once

#include <QTransform>

#include <opencv2/core.hpp>

#include <vector>

// A small part of one picture that was found again in another, in pixels.
struct Match {
    cv::Vec2d from, to;
    cv::Matx22d
        certainty; // one over the variance of the place; an edge is certain in one direction
};

// The movement of a camera that explains most of the matches, whatever moves in front of it: none
// at all if that does, else a shift, a turn and a scale, and a change of perspective only where it
// shows clearly. No answer if there are too few matches.
std::optional<QTransform> fitMovement(const std::vector<Match>& matches, cv::Size2d picture);
