#pragma once

#include <QPointF>
#include <QTransform>

// Moves the pixels of a picture: a lens, a perspective, a turn.
class Warp {
public:
    virtual ~Warp() = default;

    // Where a row of pixels comes from, for one color channel: starts at (x, y) in pixels of the
    // full picture, goes on by `step`, which slants in a turned picture, and writes `count` places,
    // also in pixels of the full picture.
    virtual void places(
        int channel, QPointF start, QPointF step, int count, float* x, float* y) const = 0;
    // How far apart the places of the channels may be, in pixels of the full picture.
    virtual double colorShift() const { return 0; }
    // From pixels of the result to those of the straight frame that the picture fills: what comes
    // from outside of it is free. The identity where nothing is free.
    virtual QTransform toFrame() const { return {}; }
};
