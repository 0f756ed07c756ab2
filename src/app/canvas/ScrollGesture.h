#pragma once

#include "time/KXDelayedCall.h"

#include <QPointF>

class QWheelEvent;

// Tells a wheel from two fingers on a touchpad. The window system doesn't always: then steps that
// are no whole notches of a wheel begin a gesture, and a pause ends it.
class ScrollGesture {
public:
    enum Kind { Wheel, Move, Zoom, Coast }; // coasting: the fingers have left the touchpad

    struct Step {
        Kind kind = Wheel;
        double notches = 0; // of a wheel, upwards
        QPointF delta; // of the fingers in points, y down
    };

    // Fingers zoom when Alt is down at their first step, and until it is released.
    Step read(const QWheelEvent& event);

private:
    bool isOfFingers(const QWheelEvent& event) const;

    enum { Resting, Moving, Zooming } m_state = Resting;
    KXDelayedCall m_end;
};
