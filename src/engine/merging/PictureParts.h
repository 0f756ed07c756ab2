#pragma once

#include "light/Tile.h"
#include "merging/LightCurve.h"
#include "merging/fitMovement.h"

struct SeenLight {
    cv::Mat light; // brightness with even noise, 0 to 1
    cv::Mat isSeen; // 1 where it is not black, else 0
};
SeenLight seenLight(const Tile& tile, const LightCurve& tones); // as these tones show it

// Small parts of a frame, spread over it, to be found again in other exposures of the scene.
class PictureParts {
public:
    explicit PictureParts(const cv::Mat& pixels, const LightCurve& tones);

    struct Comparison {
        std::vector<Match> matches; // of parts that show something in both
        double likeness = 0; // correlation of all that they show
    };
    // With another frame and its tones, within about two pixels of where the transform expects
    // them. Uses all cores.
    Comparison compare(
        const cv::Mat& pixels, const QTransform& toFrame, const LightCurve& tones) const;

private:
    std::vector<QPoint> m_corners;
    std::vector<SeenLight> m_parts;
};
