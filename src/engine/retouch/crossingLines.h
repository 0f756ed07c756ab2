#pragma once

#include "retouch/LineEnd.h"

#include <vector>

// A line or an edge that enters a hole on one side and leaves it on the other, straight or in a
// gentle curve.
struct CrossingLine {
    LineEnd from, to;
    float cost = 0; // how little the ends fit together
    bool isCut = false; // by what filled the hole

    float contrast() const { return (from.profile.contrast + to.profile.contrast) / 2; }
    float clearness() const { return std::min(from.clearness, to.clearness); }
    bool meets(const CrossingLine& other) const; // within the hole
};

std::vector<LineEnd> lineEnds(const HoledPicture& picture);

// Those that fit best come first. Meant for small pictures.
std::vector<CrossingLine> crossingLines(const HoledPicture& picture);
