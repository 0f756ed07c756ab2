#include "canvas/StrokeTool.h"

#include "canvas/PictureScene.h"
#include "tables/ToolBrush.h"

bool StrokeTool::touchesPicture(QPointF point) const
{
    const double radius = m_brush.brushRadius();
    return m_scene.frameForImageVisiblePart()
        .adjusted(-radius, -radius, radius, radius)
        .contains(point);
}

bool StrokeTool::leftMouseDown(const KXMouseEvent& event)
{
    m_isDrawing = touchesPicture(event.location);
    if (m_isDrawing) {
        beginStroke(event);
        leftMouseDragged(event);
    }
    return true;
}

void StrokeTool::leftMouseDragged(const KXMouseEvent& event)
{
    if (!m_isDrawing)
        return;
    if (std::abs(m_pressure - event.pressure) > 0.01) // a hand is never quite still
        m_pressure = event.pressure;
    drawTo(m_scene.relativePoint(event.location), m_pressure);
}

double StrokeTool::relativeRadius(double radius) const
{
    const QSizeF picture = m_scene.photographSize();
    return radius / m_scene.croppedImageScale() / std::min(picture.width(), picture.height());
}

void StrokeTool::leftMouseUp(const KXMouseEvent&)
{
    if (std::exchange(m_isDrawing, false))
        endStroke();
}

std::optional<QCursor> StrokeTool::cursorAt(QPointF point) const
{
    return m_isDrawing || touchesPicture(point) ? brushCursor() : Qt::ArrowCursor;
}
