#pragma once

#include <QPainterPath>

// What controls on the canvas are painted with: thin, and seen on dark pictures as on bright ones.

void paintLine(QPainter& painter, const QPainterPath& line, double opacity = 1);
void paintHandle(QPainter& painter, QPointF place);

constexpr double centerMarkRadius = 7; // lines through the center leave it free
void paintCenterMark(QPainter& painter, QPointF center);
