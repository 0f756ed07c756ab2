#pragma once

#include <QRect>

#include <functional>

class QPainter;
class QWidget;

// True where a graphics card paints. The variable LYRAFEN_SOFTWARE_OPENGL=1 lets a processor count
// that plays its part, for trials on machines without one; Qt's own painting is faster there.
bool canDrawWithOpenGL();

// A widget that keeps filling its parent, below what else lies in it, and takes neither the mouse
// nor the focus. The block paints all that the rectangle holds, to which the painter is clipped:
// with OpenGL the whole widget. Slanted lines are jagged there, so that marks belong into views
// above it.
QWidget* makeSurface(
    bool isOpenGL, std::function<void(QPainter& painter, QRect rect)> paint, QWidget* parent);

// Call it before the window is shown for the first time. Else it closes and opens again when the
// first surface with OpenGL comes into it.
void prepareWindowForOpenGL(QWidget* window);
