#pragma once

#include <QSize>

class QWidget;

// The most that a window can take of its screen, so that the desktop's frame fits around it.
QSize roomOnScreen(const QWidget& window);

// As the window shows: lower buttons would lie outside otherwise. What needs more room scrolls.
// Dialogs get this by their style.
void keepOnScreen(QWidget& window);
