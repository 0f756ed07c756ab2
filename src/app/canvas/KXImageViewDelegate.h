#pragma once

#include "views/KXMouseEvent.h"

#include <QCursor>
#include <QPointF>

// Who owns an image view knows which tool has the pointer. Points are in pixels of the picture.
class KXImageViewDelegate {
public:
    virtual ~KXImageViewDelegate() = default;

    // ---- news

    virtual void didUpdateRegion() { } // moved, zoomed or resized: what is seen is to be rendered
    virtual void willChangeZoom() { } // by an animation, whose end is told
    virtual void didEndAnimation() { }
    virtual void didChangeZoom() { } // the scale, whether it fits, whether there is more

    virtual void didChangeMode() { }
    virtual void didReceiveRightClick(const KXMouseEvent&, bool /*insidePreview*/) { }
    virtual void didEventDoubleClick(const KXMouseEvent&) { }
    virtual void didEventSpaceBar(bool /*isDown*/) { }
    virtual void didScrollWheelUp(bool /*isUp*/) { } // changes the brush
    virtual void didPassScrollWheel(QPointF /*delta*/) { } // there was nothing to move

    // A stroke, in fractions of the photograph before cropping. Only a pen has less pressure
    // than 1.
    virtual void didBeginDrawing() { }
    virtual void didDrawAtRelatedPoint(QPointF /*point*/, double /*pressure*/) { }
    virtual void didEndDrawing() { }

    virtual void didPipetClickAtPoint(QPointF) { }
    // From -100 at the left and the bottom to 100 at the other side; outside of the picture more.
    virtual void didVignetteClick(QPointF /*postCropOffset*/, QPointF /*preCropOffset*/) { }

    // ---- questions

    virtual bool canNavigate() { return true; } // by wheel and fingers
    virtual bool passesMouseEvents() { return false; } // they do nothing
    virtual bool isDrawing() { return false; } // a tool with a brush
    virtual bool shouldNavigateWithSpaceBar() { return false; }
    virtual bool shouldSmartZoomOnClick() { return true; }
    virtual bool isActionRectEqualToImage() { return false; }
    virtual double brushRadiusForDrawing() { return 0; } // in points of the view
    virtual QCursor cursorForDrawing() { return Qt::ArrowCursor; }
    virtual QCursor cursorForIdleMode() { return Qt::ArrowCursor; }
};
