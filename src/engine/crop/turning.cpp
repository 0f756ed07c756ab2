#include "crop/turning.h"

#include <algorithm>

// The center along one axis, moved so that the size lies between the two ends.
static double held(double center, double size, double from, double to)
{
    return size > to - from ? (from + to) / 2 : std::clamp(center, from + size / 2, to - size / 2);
}

QRectF movedInside(QRectF bounds, QPointF center, QSizeF size, double angle)
{
    const QSizeF box = sizeWhenTurned(size, angle);
    QRectF rect({}, size);
    rect.moveCenter({held(center.x(), box.width(), bounds.left(), bounds.right()),
        held(center.y(), box.height(), bounds.top(), bounds.bottom())});
    return rect;
}

static QTransform fromUnitTriangle(const std::array<QPointF, 3>& points)
{
    const QPointF x = points[1] - points[0], y = points[2] - points[0];
    return {x.x(), x.y(), y.x(), y.y(), points[0].x(), points[0].y()};
}

QTransform affineTransformForTransformPoints(
    const std::array<QPointF, 3>& points, const std::array<QPointF, 3>& toPoints)
{
    bool isInvertible = false;
    const QTransform toUnit = fromUnitTriangle(points).inverted(&isInvertible);
    return isInvertible ? toUnit * fromUnitTriangle(toPoints) : QTransform();
}

bool obtainScale(const QTransform& transform, QSizeF& scale, double& rotation)
{
    const double area = transform.determinant();
    if (area == 0 || !std::isfinite(area))
        return false;
    scale = {std::copysign(std::hypot(transform.m11(), transform.m12()), area),
        std::hypot(transform.m21(), transform.m22())};
    rotation = std::atan2(-transform.m21(), transform.m22());
    return true;
}
