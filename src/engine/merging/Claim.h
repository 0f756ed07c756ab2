#pragma once

#include "merging/CalmFrame.h"
#include "merging/mergedLight.h"

// What is said of the light at each place: not less and not more than this. Short numbers have
// steps far below all noise, and keep maps small.
struct Claim {
    static constexpr int oneStop = 1024, unknown = 32767;

    cv::Mat least, most; // CV_16SC3

    Claim widened() const; // as wide as those around: edges never lie over each other exactly
};

// What the pixels of a frame say. Maps of it would be large, and are soon told again.
class Claims {
public:
    Claims(const CalmFrame& calm, const MergeFrame& frame); // lives no longer than both

    // No curve is known exactly: what most places of about the same tone differ by is nothing that
    // moved.
    void allowForTones(const Claim& known);

    Claim all() const;
    cv::Mat contradiction(const Claim& known) const; // CV_32FC1, stops
    // Where a color was black or clipped so far, this frame speaks for it unless there is a ghost.
    Claim completing(const Claim& known, const cv::Mat& ghost) const; // CV_32FC1, 0 to 1

private:
    struct OfPixel {
        int least[3], most[3];
    };
    OfPixel at(int place) const;

    static constexpr int bins = 32; // of tones

    const CalmFrame& m_calm;
    LightCurve m_stops;
    std::array<float, 3> m_gains, m_clipped;
    std::array<float, bins> m_differences{};
};
