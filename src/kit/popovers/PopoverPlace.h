#pragma once

#include "menus/KXSuperMenuSettings.h"

#include <QRect>

#include <optional>

// Where a popover stands in its window, in window points.
struct PopoverPlace {
    QRect body; // without the arrow
    Qt::Edge arrowEdge = Qt::TopEdge; // of the body
    QPoint arrowTip;
};

// What a popover is placed by.
struct PopoverWish {
    QSize size; // of the body
    QRect anchor; // what the arrow points at
    int direction = 0; // 2 right of the anchor, 4 left, 16 above, every other below
    std::optional<QPoint> pointAtArrow = {}; // of the body; else its middle
};

// On the wished side, without room there on the other one, and always inside the window.
PopoverPlace popoverPlace(
    const PopoverWish& wish, const KXSuperMenuSettings& settings, const QRect& window);
