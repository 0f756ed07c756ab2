#pragma once

#include <QPointF>
#include <QRectF>
#include <QTransform>

#include <array>
#include <cmath>

// Geometry with y up, where positive angles turn counter-clockwise.

inline QPointF turned(QPointF point, double angle)
{
    const double c = std::cos(angle), s = std::sin(angle);
    return {point.x() * c - point.y() * s, point.x() * s + point.y() * c};
}

// The upright box around a rectangle that is turned about its center.
inline QSizeF sizeWhenTurned(QSizeF size, double angle)
{
    const double c = std::abs(std::cos(angle)), s = std::abs(std::sin(angle));
    return {size.width() * c + size.height() * s, size.width() * s + size.height() * c};
}

// A rectangle of this size and center, moved into the bounds; centered there where it is larger.
QRectF movedInside(QRectF bounds, QPointF center, QSizeF size, double angle = 0);

// Maps the first three points onto the second three. Nothing changes when the first ones lie on
// one line.
QTransform affineTransformForTransformPoints(
    const std::array<QPointF, 3>& points, const std::array<QPointF, 3>& toPoints);

// Splits a transform into scale, negative in width when it mirrors, and the turn that follows it.
// False, with nothing written, when it can't be inverted.
bool obtainScale(const QTransform& transform, QSizeF& scale, double& rotation);
