#pragma once

#include <QCursor>
#include <QPainter>
#include <QPixmap>

// What the cursors of the canvas are made of.

inline constexpr double kCursorPictureSide = 30; // points

// Paints a cursor's picture around its middle, white with a dark edge, turned counterclockwise.
void paintCursorPicture(
    QPainter& painter, const QString& name, QPointF middle, double rotationInRadians = 0);

// As large as the points need at the sharpest screen.
QPixmap paintedPixmap(QSizeF size, const std::function<void(QPainter&)>& paint);

QCursor cursorWithPixmap(const QPixmap& pixmap, QPointF hotSpot); // in points
QCursor cursorWithPixmap(const QPixmap& pixmap); // with its hot spot in the middle
