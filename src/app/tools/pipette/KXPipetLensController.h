#pragma once

#include "canvas/CanvasTool.h"
#include "notifications/KXObservers.h"
#include "processor/KXImageProcessor.h"

// Beside the pointer: the pixels under it, magnified, and how much red, green and blue the middle
// one has. Somewhat more around them is rendered at once, so that small movements need no wait.
class KXPipetLensController {
public:
    explicit KXPipetLensController(const Canvas& canvas);

    void showLens(QPointF pointer); // in the view; nothing beside the picture
    void follow(); // another part of the picture has come under the pointer
    void hideLens();
    void paint(QPainter& painter) const;

    static constexpr int samples = 5; // pixels on each side

private:
    void setPlace(std::optional<QRectF> place);
    void showSample();
    void render();

    const Canvas m_canvas;
    std::optional<QPointF> m_pointer; // while the lens is shown
    std::optional<QRectF> m_place; // in the view
    QRectF m_sample; // under the pointer, in pixels of the cropped picture

    KXImage::Ref m_pixels; // around it
    QRectF m_region; // of these
    bool m_isCurrent = false; // they still look so
    bool m_isRendering = false;

    QImage m_shown; // the sample as it is seen
    std::array<int, 3> m_color{}; // of its middle, 0 to 255
    KXObservers m_observers;
    KXGuard m_guard;
};
