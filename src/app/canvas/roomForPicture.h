#pragma once

#include <QSizeF>

#include <algorithm>

// Points that a fitted picture leaves free on each side, and that a moved one may uncover.
inline constexpr double pictureMargin = 40;

// Points to a pixel. There is always room for at least one point, also in a very narrow view.
inline double scaleThatFits(QSizeF picture, QSizeF view, double margin = pictureMargin)
{
    return std::min(std::max(view.width() - 2 * margin, 1.0) / picture.width(),
        std::max(view.height() - 2 * margin, 1.0) / picture.height());
}
