#pragma once

#include <QCursor>
#include <QRectF>

// The pointers of the tools on the canvas, drawn at the pixels of the screen.

// Where the picture of a cursor lies when it points at a location; for those that the canvas paints
// itself. The hot spot of a QCursor alone doesn't tell: its unit differs between desktops.
QRectF placeOfCursor(const QCursor& cursor, QPointF location);

enum class BrushCursorType {
    Plain, // rings only
    Erase, // with a minus
    Paint, // with a plus
    AdjustSize, // with arrows, always 400 points wide
};

// Rings as wide as the brush, in points; the orange one shows the softness, from 0 to 100.
QCursor brushCursorWithDiameter(double diameter, double softness, BrushCursorType cursorType);

// A picture of cursorPictures.cpp with its hot spot in the middle. Angles are counterclockwise.
QCursor cursorWithImageName(const QString& name, double rotationInRadians = 0);
QCursor leftRightCursor(double angle); // its arrows lie along the angle, as the next two
QCursor resizingCursor(double angle);
QCursor rescalingCursor(double angle);
QCursor rotationCursor(double angle); // around a center; seen from there it lies 45° further

// Beside a frame that turns around its middle.
QCursor rotationTopCursor();
QCursor rotationRightTopCursor();
QCursor rotationLeftTopCursor();
QCursor rotationLeftCursor();
QCursor rotationLeftBottomCursor();
QCursor rotationBottomCursor();
QCursor rotationRightBottomCursor();
QCursor rotationRightCursor();

QCursor polygonalCursor(); // draws a lasso
QCursor pickerCursor(); // takes a color

// The size of the cropped picture, in its pixels, beside a cursor that drags the frame by an edge
// or a corner: the one at x and y from -1 to 1, y up.
QCursor cursorByAddingSizePopup(const QCursor& cursor, QSizeF size, QPoint side);
