#include "tools/places/KXSunLightRaysControlView.h"

#include "canvas/roomForPicture.h"
#include "tools/controls/marks.h"

static constexpr double reach = 15; // points to each side of the mark
static constexpr double farthest = 0.5; // outside, in sizes of the picture

// Not below the options, which lie over the top of the canvas.
QRectF KXSunLightRaysControlView::room() const { return view().adjusted(0, 0, 0, -pictureMargin); }

QPointF KXSunLightRaysControlView::mark() const
{
    const auto [size, toView] = frame();
    const QPointF sun = toView.map(
        QPointF(relativeOrigin.x() * size.width(), relativeOrigin.y() * size.height()));
    const QRectF seen
        = room().adjusted(centerMarkRadius, centerMarkRadius, -centerMarkRadius, -centerMarkRadius);
    return {std::max(seen.left(), std::min(sun.x(), seen.right())),
        std::max(seen.top(), std::min(sun.y(), seen.bottom()))};
}

bool KXSunLightRaysControlView::isOverMark(QPointF point) const
{
    const QPointF way = point - mark();
    return std::abs(way.x()) < reach && std::abs(way.y()) < reach;
}

void KXSunLightRaysControlView::hold(QPointF press)
{
    m_held.reset();
    if (isOverMark(press))
        m_held = mark();
}

bool KXSunLightRaysControlView::dragTo(QPointF point)
{
    if (!m_held)
        return false;
    const auto [size, toView] = frame();
    const QPointF sun = toView.inverted().map(*m_held + point - press());
    const auto near = [](double place) { return std::clamp(place, -farthest, 1 + farthest); };
    relativeOrigin = {near(sun.x() / size.width()), near(sun.y() / size.height())};
    return true;
}

QCursor KXSunLightRaysControlView::cursorOver(QPointF point) const
{
    if (isHeld())
        return m_held ? Qt::ClosedHandCursor : Qt::ArrowCursor;
    return isOverMark(point) ? Qt::OpenHandCursor : Qt::ArrowCursor;
}

void KXSunLightRaysControlView::paintShape(QPainter& painter) const
{
    paintCenterMark(painter, mark());
}
