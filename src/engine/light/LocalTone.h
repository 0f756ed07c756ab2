#pragma once

#include "light/GuidedGain.h"

#include <functional>

// Moves tones while the detail around them stays as strong as wanted, without rims along edges
// ("Local Laplacian Filters"). Planes hold stops, the log2 of light, as CV_32FC1. All cores work
// on one call: use it on maps, not on tiles.
struct LocalTone {
    std::function<float(float)> curve; // where a tone goes; rising
    // How strong fine detail around a tone becomes; at most 3 times the slope of the curve there is
    // given, since more would make rims.
    std::function<float(float)> detail;
    float width = 1; // stops: smaller differences are detail, larger ones are edges

    // Highlights and shadows darker or brighter, -1 to 1, and nearer to each other, 0 to 1.
    static LocalTone highlightsAndShadows(float highlights, float shadows, float compression = 0);
    static LocalTone structure(float amount); // fine and medium detail, -1 to 1

    cv::Mat gainOf(const cv::Mat& stops) const; // in stops
    GuidedGain gainFor(const Tile& map) const; // for a picture of display values
};

cv::Mat stopsOf(const Tile& map); // of display values

struct ToneRange {
    float darkest = 0, brightest = 0;
};
ToneRange rangeOf(const cv::Mat& stops);

// What the detail gains, in stops, by a strength beyond that of the curve. Twice the strength gives
// twice the gain, so that one call serves a search for the best.
cv::Mat localDetail(const cv::Mat& stops, float width, const std::function<float(float)>& strength);
