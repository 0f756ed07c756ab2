#pragma once

#include <opencv2/core.hpp>

#include <array>

// A picture with a hole. Places are in pixels, shades display values from 0 to 1.
struct HoledPicture {
    using Shade = cv::Vec3f;

    const cv::Mat& pixels; // CV_16UC3
    const cv::Mat& hole; // CV_8UC1, 255 inside

    bool isHole(cv::Point2f place) const;
    bool readShade(cv::Point2f place, Shade& shade) const; // false where nothing is known
};

// What lies across a line, from left to right as seen on the way.
struct LineProfile {
    static constexpr int reach = 4; // to each side

    std::array<HoledPicture::Shade, 2 * reach + 1> shades;
    HoledPicture::Shade mean;
    float contrast = 0;

    void measure(); // mean and contrast
    LineProfile reversed() const;

    // From -1 to 1, for the other moved to its left by some half pixels.
    float likeness(const LineProfile& other, int halves) const;
};

// Where a line or an edge meets a hole.
struct LineEnd {
    static constexpr int run = 7; // pixels along the line, outside the hole, that are looked at

    cv::Point2f place, direction; // into the hole
    float bend = 0; // how much the direction turns to the right in a pixel
    LineProfile profile{};
    float clearness = 0; // how much the line stands out from what changes along it

    // Outside, the line goes on with its bend. Across counts to the right.
    cv::Point2f placeOutside(float away, float across) const;

    // Both look for the line in pixels of this size; the second also for a better direction.
    void look(const HoledPicture& picture, float size);
    void refine(const HoledPicture& picture, float size);
};

inline cv::Point2f rightOf(cv::Point2f direction) { return {-direction.y, direction.x}; }
