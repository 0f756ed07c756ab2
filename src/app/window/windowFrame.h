#pragma once

class QWidget;

// Where the window was when the program last ended. At the very first start it fills the screen.
void restoreFrame(QWidget& window);
void saveFrame(const QWidget& window); // while it rests, without the whole screen
