#include "canvas/HandTool.h"

#include "canvas/PictureScene.h"

#include <QApplication>

bool HandTool::leftMouseDown(const KXMouseEvent& event)
{
    m_press = m_grip = event.location;
    m_isDragging = m_scene.isImageMoveable();
    m_isClick = !isHeld && event.clickCount == 1; // the first click of two has zoomed already
    return true;
}

void HandTool::leftMouseDragged(const KXMouseEvent& event)
{
    const double distance = (event.location - m_press).manhattanLength();
    m_isClick = m_isClick && distance < QApplication::startDragDistance();
    if (m_isDragging)
        m_scene.moveBy(event.location - std::exchange(m_grip, event.location));
}

void HandTool::leftMouseUp(const KXMouseEvent& event)
{
    m_isDragging = false;
    if (m_isClick && m_scene.frameForImageVisiblePart().contains(event.location))
        m_scene.smartZoom(event.location);
}

std::optional<QCursor> HandTool::cursorAt(QPointF point) const
{
    if (m_isDragging)
        return Qt::ClosedHandCursor;
    const bool canGrip
        = m_scene.isImageMoveable() && m_scene.frameForImageVisiblePart().contains(point);
    return canGrip ? Qt::OpenHandCursor : Qt::ArrowCursor;
}
