#pragma once

#include "canvas/CanvasTool.h"
#include "processor/KXImageProcessor.h"

// The red over the picture that shows where a layer has its mask. Rendered beside the main thread,
// one after the other: of the changes that come meanwhile only the last counts.
class RedMask {
public:
    RedMask(const Canvas& canvas, KXImageProcessor::Processor picture); // of its edited layer
    ~RedMask();

    void update(); // the mask, its layer or the part that is seen is another one

private:
    void render();
    void show(const std::shared_ptr<KXImage>& mask, const std::shared_ptr<KXImage>& lowRes);

    const Canvas m_canvas;
    const KXImageProcessor::Processor m_picture;
    bool m_isRendering = false, m_isOutdated = false, m_isShown = false;
    KXGuard m_guard;
};
