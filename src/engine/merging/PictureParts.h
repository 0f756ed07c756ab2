#pragma once

#include "merging/fitMovement.h"
#include "pictures/Tile.h"

// Small parts of a frame, spread over it, to be found again in other exposures of the scene.
class PictureParts {
public:
    PictureParts(const cv::Mat& pixels, bool isLinear);

    struct Comparison {
        std::vector<Match> matches; // of parts that show something in both
        double likeness = 0; // correlation of all that they show
    };
    // With another frame, within about two pixels of where the transform expects them. Uses all
    // cores.
    Comparison compare(const cv::Mat& pixels, const QTransform& toFrame) const;

private:
    struct Part {
        QPoint corner;
        cv::Mat light, isSeen; // CV_32F; seen: neither clipped nor black, 0 or 1
    };

    static Part partAt(
        QPoint corner, const cv::Mat& pixels, const QTransform& toFrame, bool isLinear);

    bool m_isLinear;
    std::vector<Part> m_parts;
};
