#pragma once

#include <QColor>
#include <QRectF>

class QIcon;
class QPainter;
class QWidget;

// Edges on whole pixels of the screen, so that they are crisp at a device pixel ratio of 1.25 too.
QRectF onPixels(const QPainter& painter, const QRectF& rect);

// A rounded rectangle on whole pixels, its border inside. An invalid color leaves its part out.
void paintShape(QPainter& painter, const QRectF& rect, double radius, const QColor& fill,
    const QColor& border = {}, double borderWidth = 1);

// A line of equal thickness at any place, along one edge of a rectangle and inside of it.
void paintEdge(QPainter& painter, const QRectF& rect, Qt::Edge edge, const QColor& color);

// Whether the keyboard has led to this view. A click gives the focus too, but needs no ring.
bool showsFocus(const QWidget* view);
void paintFocus(QPainter& painter, const QRectF& rect, double radius); // in the accent color
void paintFocusOnAccent(QPainter& painter, const QRectF& rect, double radius); // in that of text

// Signs as part of a control, in the middle of a square of any size.
void paintChevron(QPainter& painter, const QRectF& square, Qt::ArrowType direction, QColor color);
void paintCheckMark(QPainter& painter, const QRectF& square, const QColor& color);

// An icon of one color, at its best for the screen. Without a color as it is.
void paintIcon(QPainter& painter, const QIcon& icon, const QRectF& square, QColor color = {});
