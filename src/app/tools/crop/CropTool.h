#pragma once

#include "basics/KXGuard.h"
#include "canvas/CanvasTool.h"
#include "notifications/KXObservers.h"
#include "time/KXDelayedCall.h"
#include "tools/crop/KXCropModeSettings.h"

// The frame over the whole photograph. It stands upright in the middle of the canvas, and the
// photograph moves and turns beneath it.
class CropTool : public CanvasTool {
public:
    explicit CropTool(const Canvas& canvas);
    ~CropTool() override;

    void finish(bool apply) override;
    bool leftMouseDown(const KXMouseEvent& press) override;
    void leftMouseDragged(const KXMouseEvent& event) override;
    void leftMouseUp(const KXMouseEvent&) override;
    bool rightMouseDown(const KXMouseEvent&) override { return true; }
    std::optional<QCursor> cursorAt(QPointF point) const override;
    void paint(QPainter& painter) const override;

private:
    struct Grip { // what the pointer takes hold of
        enum Place { Nothing, Around, Inside, Side } place = Nothing;
        QPoint side; // 1 is the right or upper one; of two, the corner between them
    };
    Grip gripAt(QPointF point) const;
    void turn(QPointF to);
    QCursor cursorForSide(QPoint side) const;

    void showFrame();
    QRectF shownFrame() const;
    void march();

    struct Drag {
        Grip grip;
        CropFrame frame; // as it was at the press
        QPointF press, last;
        double angle;
    };

    const Canvas m_canvas;
    KXCropModeSettings& m_settings;
    bool m_isShown = false; // the photograph may still be on its way
    std::optional<Drag> m_drag;
    int m_dashPhase = 0;
    KXDelayedCall m_nextStep; // of the dashes
    KXObservers m_observers;
    KXGuard m_guard;
};
