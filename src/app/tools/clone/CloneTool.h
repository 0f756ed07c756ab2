#pragma once

#include "canvas/StrokeTool.h"
#include "tools/ToolWork.h"

class KXCloneAndStampProcessor;
class KXCloneAndStampSettings;

// Copies one place of the picture to another: a click chooses the source, the next one the target,
// where the first stroke begins. A ring shows where the pixels come from, and under the brush is
// seen what it would paint.
class CloneTool : public StrokeTool {
public:
    explicit CloneTool(const Canvas& canvas);
    ~CloneTool() override;

    void finish(bool apply) override;
    bool leftMouseDown(const KXMouseEvent& press) override;
    void leftMouseDragged(const KXMouseEvent& event) override;
    void leftMouseUp(const KXMouseEvent& event) override;
    bool rightMouseDown(const KXMouseEvent& event) override;
    void mouseMoved(const KXMouseEvent& event) override;
    void mouseExited() override;
    std::optional<QCursor> cursorAt(QPointF point) const override;
    void handIsHeld(bool isHeld) override;
    void paint(QPainter& painter) const override;
    void pictureDidMove() override;
    Renders renders() const override { return m_clone ? Nothing : Everything; }

private:
    QCursor brushCursor() const override;
    void beginStroke(const KXMouseEvent& press) override;
    void drawTo(QPointF relativePoint, double pressure) override;
    void endStroke() override;

    void begin();
    void usePicture(const std::shared_ptr<KXCloneAndStampProcessor>& picture);
    void showPicture();

    bool isOnPicture(QPointF point) const;
    bool choosesSource() const; // with the next click
    void pointerIsAt(std::optional<QPointF> place);
    void showStamp();
    std::optional<QPointF> placeOfSource() const;
    void updateRing();
    QRectF ringAround(QPointF place) const;

    const Canvas m_canvas;
    KXCloneAndStampSettings& m_brush;
    std::shared_ptr<KXCloneAndStampProcessor> m_clone; // null until it has been made
    std::optional<ToolHistory> m_steps;

    std::optional<QPointF> m_pointer; // while it is over the canvas, and not a hand
    std::optional<QPointF> m_ring; // where it is painted
    KXDelayedCall m_pictureRests;

    ToolWork m_work;
    KXObservers m_observers, m_cloneObservers;
    KXGuard m_guard;
};
