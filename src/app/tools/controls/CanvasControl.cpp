#include "tools/controls/CanvasControl.h"

#include <QPainter>

void CanvasControl::reset()
{
    waitForBeginning = true;
    m_press.reset();
    m_isDragged = false;
}

void CanvasControl::shapeDidChange(bool isDragging)
{
    waitForBeginning = false;
    if (const auto report = callback) // a copy: the receiver may replace it
        report(isDragging);
}

// ---- the pointer

void CanvasControl::leftMouseDown(const KXMouseEvent& press)
{
    m_isDragged = false;
    m_press.reset();
    if (!room().contains(press.location))
        return;
    hold(press.location);
    m_press = press.location;
}

void CanvasControl::leftMouseDragged(const KXMouseEvent& event)
{
    if (!m_press || !dragTo(event.location))
        return;
    m_isDragged = true;
    shapeDidChange(true);
}

void CanvasControl::leftMouseUp(const KXMouseEvent&)
{
    m_press.reset();
    if (std::exchange(m_isDragged, false))
        shapeDidChange();
}

QCursor CanvasControl::cursorAt(QPointF point) const
{
    return m_press || room().contains(point) ? cursorOver(point) : Qt::ArrowCursor;
}

void CanvasControl::paint(QPainter& painter) const
{
    if (waitForBeginning)
        return;
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setClipRect(room());
    painter.translate(0.5, -0.5); // to the middle of the pixel under the pointer: lines are crisp
    paintShape(painter);
    painter.restore();
}

// ---- places

QRectF CanvasControl::visiblePicture() const { return m_picture.frameForImageVisiblePart(); }

QPointF CanvasControl::inPicture(QPointF point) const
{
    const QRectF picture = visiblePicture();
    return {std::clamp(point.x(), picture.left(), picture.right()),
        std::clamp(point.y(), picture.top(), picture.bottom())};
}

double CanvasControl::angleOf(QPointF way) { return std::atan2(way.y(), way.x()); }

QPointF CanvasControl::turned(QPointF way, double angle)
{
    return QTransform().rotateRadians(angle).map(way);
}
