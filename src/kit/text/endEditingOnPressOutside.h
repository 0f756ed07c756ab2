#pragma once

class QWidget;

// From now on a press beside a plain QLineEdit of this page ends its editing, also a press on a
// view that takes no focus.
void endEditingOnPressOutside(QWidget* page);
