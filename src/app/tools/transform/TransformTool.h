#pragma once

#include "canvas/CanvasTool.h"
#include "notifications/KXObservers.h"
#include "time/KXDelayedCall.h"
#include "tools/ToolHistory.h"
#include "tools/transform/KXTransformSettings.h"

// The frame of a layer over the picture, which shows the layer as it will be all the time.
class TransformTool : public CanvasTool {
public:
    explicit TransformTool(const Canvas& canvas);
    ~TransformTool() override;

    void finish(bool apply) override;
    bool leftMouseDown(const KXMouseEvent& press) override;
    void leftMouseDragged(const KXMouseEvent& event) override;
    void leftMouseUp(const KXMouseEvent&) override;
    std::optional<QCursor> cursorAt(QPointF point) const override;
    void paint(QPainter& painter) const override;
    void pictureDidMove() override;

private:
    struct Grip { // what the pointer takes hold of
        enum Place { Around, Inside, Side } place = Around;
        QPoint side; // 1 is the right or upper one; of two, the corner between them
    };
    Grip gripAt(QPointF point) const;
    void turn(QPointF to);

    void begin();
    void end(bool apply);
    QTransform toView() const; // from the square between -1 and 1
    void updateOutline();
    void march();

    struct Drag {
        Grip grip;
        TransformFrame frame; // as it was at the press
        QPointF press; // in pixels of the photograph, which may be zoomed meanwhile
    };

    const Canvas m_canvas;
    KXTransformSettings& m_settings;
    std::optional<ToolHistory> m_history; // until it is applied or given up
    std::optional<Drag> m_drag;
    QTransform m_shownPlace; // of the frame, as toView()
    int m_dashPhase = 0;
    KXDelayedCall m_nextStep; // of the dashes
    KXObservers m_observers;
};
