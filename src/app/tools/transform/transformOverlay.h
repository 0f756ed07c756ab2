#pragma once

#include <QPoint>
#include <QTransform>

#include <vector>

class QPainter;

// The frame of free transform with its handles. It is the square between -1 and 1, as a transform
// brings it into the view.

constexpr QPoint sidesOfFrame[]
    = {{-1, 1}, {0, 1}, {1, 1}, {1, 0}, {1, -1}, {0, -1}, {-1, -1}, {-1, 0}};

double reachOfHandle(const QTransform& toView); // points around it; a small frame keeps an inside

void paintTransformFrame(QPainter& painter, const QTransform& toView, int dashPhase);

// All that changes with the phase of the dashes, within the view.
std::vector<QRectF> placesOfOutline(const QTransform& toView, QRectF view);
