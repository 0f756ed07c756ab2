#pragma once

#include "pictures/MaskPixels.h"

#include <optional>

// One touch of the brush, in pixels of the mask from its top left.
struct Dab {
    QPointF center;
    double radius = 1;
    double opacity = 1; // 0 to 1
    double softness = 0; // share of the radius over which it fades
};

// As the tools tell it: point (y up) and radius relative to the picture, opacity and softness 0 to
// 100. None for numbers that make none.
std::optional<Dab> dabAtRelativePoint(
    QPointF point, double relativeRadius, double opacity, double softness, QSize picture);

// What is painted between two lifts of the brush. However often it passes a pixel, that gets no
// more than the opacity.
class BrushStroke {
public:
    BrushStroke(MaskPixels start, double towards); // the value that full opacity gives

    const MaskPixels& start() const { return m_start; }

    // Joined to the one before. Changes the pixels and answers where.
    QRect add(const Dab& dab, MaskPixels& pixels);

private:
    const MaskPixels m_start;
    const quint16 m_towards;
    std::unique_ptr<quint16, decltype(&std::free)> m_coverageMemory;
    cv::Mat m_coverage; // CV_16UC1
    std::optional<Dab> m_last;
};
