#pragma once

#include <QByteArray>

class QWindow;

// A property that the display server keeps for all programs.
struct DisplayProfile {
    uint32_t root = 0, property = 0; // zero without X11
    QByteArray icc; // empty when it isn't set
};

// Of the screen that the window is on. Programs that calibrate screens leave it there, under the
// screen's number.
DisplayProfile readDisplayProfile(const QWindow& window);
