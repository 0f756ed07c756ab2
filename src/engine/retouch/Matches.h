#pragma once

#include <opencv2/core.hpp>

#include <stop_token>

// For each patch of a picture that touches its hole, the patch outside that looks most like it; and
// what the hole looks like then. A patch is a small square, named by its center. Pixels are
// CV_16SC4, 0 to 2047: red, green, blue, and how lively the surroundings are, without which a
// smooth patch would pass for the mean of lively ones.
class Matches {
public:
    static constexpr int radius = 3, side = 2 * radius + 1, channels = 4;

    explicit Matches(const cv::Mat& hole); // CV_8UC1, 255 inside

    bool canFill() const { return m_canFill; } // there is a whole patch outside

    // Fills the hole for the first time: from its edge to its middle, trying every patch around; or
    // with what was found in half the size. Both sides of that are half as long.
    void start(cv::Mat& pixels, std::stop_token stop);
    void startFrom(const Matches& half, cv::Mat& pixels);

    // Looks for better patches, then fills the hole with them.
    void improve(cv::Mat& pixels);

    // From each pixel of the hole to the one that fits there: CV_32SC2, x and y.
    cv::Mat offsets(const cv::Mat& pixels);

private:
    using Place = cv::Vec2i;
    struct Voters;

    void find(const cv::Mat& pixels);
    Voters votersFor(cv::Point pixel) const;
    void fill(cv::Mat& pixels) const;
    template <class F> void forHole(F f) const; // f(pixel), on all cores

    cv::Mat m_hole;
    cv::Mat m_isTarget, m_isSource; // CV_8UC1, for the centers of patches
    cv::Mat m_trust; // CV_32FC1, for targets: less and less into the hole
    cv::Mat m_places; // of the best sources
    cv::Mat m_costs; // CV_32SC1, how much they differ
    bool m_canFill = false;
    unsigned m_round = 0;
};
