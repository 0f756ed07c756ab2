#pragma once

#include "light/Color.h"
#include "pictures/MaskPixels.h"

// From 0 to 1 so softly that no line can be seen at either end.
inline float faded(float share)
{
    const float u = clamped(share);
    return u * u * u * (u * (6 * u - 15) + 10);
}

// Fades from 1 to 0 along a line or between two ellipses. Lengths are pixels of the mask, places
// have their origin at its top left.
class MaskGradient {
public:
    // Half at the point, 1 from half the transition on in the direction, which is an angle
    // clockwise from up.
    static MaskGradient linear(QPointF point, double halfTransition, double direction);

    // 1 inside the inner ellipse and 0 outside the outer one. The radii are those along the first
    // axis, which is turned counter-clockwise; the ratio gives the second one.
    static MaskGradient radial(QPointF center, double rotation, double innerRadius,
        double outerRadius, double aspectRatio);

    MaskGradient inverted() const;
    cv::Mat values(QRect rect) const; // CV_16UC1

private:
    QTransform m_toGradient; // from pixels of the mask to lengths of one transition
    bool m_isRadial = false;
    double m_start = 0, m_slope = 1; // how much of the transition has passed at a distance
};
