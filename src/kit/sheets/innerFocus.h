#pragma once

class QWidget;

// The view that gets the focus by Tab when it stays inside a container, which is what sheets and
// popovers want. Around in a circle; null when nothing inside takes it.
QWidget* nextFocusInside(QWidget* container, bool next = true);

void moveFocusInside(QWidget* container, bool next);
