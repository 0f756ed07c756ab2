#pragma once

#include "canvas/CanvasTool.h"

class PictureScene;

// The hand moves the picture; its click zooms to 100 % and back.
class HandTool : public CanvasTool {
public:
    explicit HandTool(PictureScene& scene)
        : m_scene(scene)
    {
    }

    bool isHeld = false; // lent by the space bar: it only moves

    bool leftMouseDown(const KXMouseEvent& event) override;
    void leftMouseDragged(const KXMouseEvent& event) override;
    void leftMouseUp(const KXMouseEvent& event) override;
    std::optional<QCursor> cursorAt(QPointF point) const override;

private:
    PictureScene& m_scene;
    QPointF m_press, m_grip; // the latter moves along
    bool m_isDragging = false;
    bool m_isClick = false; // until the pointer goes away from the press
};
