#pragma once

#include <QByteArray>

class QWindow;

// Gives a visible window the keyboard with the token of a later start, which shows the desktop that
// the user wants it. Otherwise it may only mark the window as waiting.
void bringToFront(QWindow* window, const QByteArray& token);
