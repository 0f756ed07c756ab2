/*
 * Helpers for pictures of views, rounded pictures and paths.
 */
#include "views/drawing.h"

#include <QPainter>
#include <QPainterPath>
#include <QWidget>

QPixmap imageRepresentation(QWidget* view) { return view->grab(); }

QPixmap imageWithCornerRadius(const QPixmap& image, double radius)
{
    QPixmap rounded(image.size());
    rounded.setDevicePixelRatio(image.devicePixelRatio());
    // A new pixmap has undefined content, and the corners are never painted.
    rounded.fill(Qt::transparent);

    QPainter painter(&rounded);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setBrush(Qt::black);
    painter.setPen(Qt::NoPen);
    painter.drawRoundedRect(QRectF({}, image.deviceIndependentSize()), radius, radius);
    // From here on, the picture replaces the black shape and takes over its alpha, including the
    // soft edge.
    painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
    painter.drawPixmap(0, 0, image);
    return rounded;
}

void removeLastPoint(QPainterPath& path)
{
    if (path.elementCount() < 2) {
        path = {};
        return;
    }
    // After a move, a line and a curve there are elements 0 to 4. The search goes from 4 back to
    // 2, the curve's start, and elements 2 to 4 all move to the point of element 1. The count
    // stays the same.
    int first = path.elementCount() - 1; // of the last segment; a curve has three elements
    while (path.elementAt(first).type == QPainterPath::CurveToDataElement)
        --first;
    const QPointF end = path.elementAt(first - 1);
    for (int i = first; i < path.elementCount(); ++i)
        path.setElementPositionAt(i, end.x(), end.y());
}
