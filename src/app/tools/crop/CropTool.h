#pragma once

#include "canvas/CanvasTool.h"
#include "notifications/KXObservers.h"
#include "tools/crop/KXCropModeSettings.h"

// The frame over the whole photograph. It stands upright in the middle of the canvas, and the
// photograph moves beneath it. The strip and the crop commands change the same frame through the
// settings.
class CropTool : public CanvasTool {
public:
    explicit CropTool(const Canvas& canvas);
    ~CropTool() override;

    void finish(bool apply) override;
    bool leftMouseDown(const KXMouseEvent& press) override;
    void leftMouseDragged(const KXMouseEvent& event) override;
    void leftMouseUp(const KXMouseEvent&) override { m_drag.reset(); }
    bool rightMouseDown(const KXMouseEvent&) override { return true; }
    std::optional<QCursor> cursorAt(QPointF point) const override;
    void paint(QPainter& painter) const override;

private:
    struct Side { // of the frame, in its own directions; 0, 0: its inside
        int x = 0, y = 0;
    };
    std::optional<Side> sideAt(QPointF point) const; // none beside the frame
    void setFrame(const HWNCropDescription& frame);

    struct Drag {
        Side side;
        HWNCropDescription frame;
        QPointF press;
        QTransform toFrame;
    };

    const Canvas m_canvas;
    KXCropModeSettings& m_settings;
    const HWNCropDescription m_formerFrame;
    std::optional<Drag> m_drag;
    KXObservers m_observers;
};
