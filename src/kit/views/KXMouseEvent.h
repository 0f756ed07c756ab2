#pragma once

#include <QPointF>

// What the mouse or a pen does, as the canvas and the controls on it see it.
struct KXMouseEvent {
    QPointF location{}; // view points, y grows upwards
    int clickCount = 1; // 2 for the second press of a double click
    Qt::KeyboardModifiers modifiers{};
    double pressure = 1; // of a pen, up to 1
    bool eraser = false; // the other end of the pen
};
