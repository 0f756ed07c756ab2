#include "canvas/ScrollGesture.h"

#include <QPointingDevice>
#include <QWheelEvent>

static constexpr double notch = 120, secondsOfPause = 0.15;

bool ScrollGesture::isOfFingers(const QWheelEvent& event) const
{
    const QPoint angle = event.angleDelta();
    return m_state != Resting || event.phase() != Qt::NoScrollPhase || !event.pixelDelta().isNull()
        || event.pointingDevice()->type() == QInputDevice::DeviceType::TouchPad
        || angle.x() % int(notch) || angle.y() % int(notch);
}

// A notch of the touchpad's wheel moves by about as much as one of a page.
static QPointF pointsMoved(const QWheelEvent& event)
{
    const double pointsPerNotch = 60;
    if (!event.pixelDelta().isNull())
        return event.pixelDelta();
    return QPointF(event.angleDelta()) * (pointsPerNotch / notch);
}

ScrollGesture::Step ScrollGesture::read(const QWheelEvent& event)
{
    const QPoint angle = event.angleDelta();
    if (!isOfFingers(event))
        return {Wheel, (angle.y() ? angle.y() : angle.x()) / notch, {}};

    const bool isAltDown = event.modifiers() & Qt::AltModifier;
    if (m_state == Resting)
        m_state = isAltDown ? Zooming : Moving;
    else if (!isAltDown)
        m_state = Moving;
    const bool zooms = m_state == Zooming;
    m_end.start(secondsOfPause, [this] { m_state = Resting; });
    if (event.phase() == Qt::ScrollEnd)
        m_state = Resting;

    const QPointF delta = pointsMoved(event);
    if (!zooms)
        return {Move, 0, delta};
    const double up = delta.y() != 0 ? delta.y() : delta.x(); // some systems swap them with Alt
    return {event.phase() == Qt::ScrollMomentum ? Coast : Zoom, 0, {0, up}};
}
