#pragma once

#include <QColor>
#include <QIcon>

// What one dab of a round brush leaves, in small: the smallest brush fills a fifth of the picture,
// the largest all of it.
QIcon brushPicture(double radius, double softness, double opacity, const QColor& color);
