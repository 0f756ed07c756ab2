#pragma once

#include "views/KXMouseEvent.h"

// Who owns an image view knows the mode of the window.
class KXImageViewDelegate {
public:
    virtual ~KXImageViewDelegate() = default;

    // ---- news

    virtual void didUpdateRegion() { } // moved, zoomed or resized: what is seen is to be rendered
    virtual void didEndAnimation() { } // of a zoom
    virtual void didChangeZoom() { } // the scale, whether it fits, whether there is more
    virtual void didReceiveRightClick(const KXMouseEvent&, bool /*insidePreview*/) { }
    virtual void didScrollWheelUp(bool /*isUp*/) { } // changes the brush

    // ---- questions

    virtual bool canNavigate() { return true; } // move and zoom the picture
    virtual bool passesMouseEvents() { return false; } // they do nothing
    virtual bool isDrawing() { return false; } // with a brush
};
