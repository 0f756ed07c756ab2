#pragma once

#include "canvas/CanvasTool.h"

class PictureScene;
class ToolBrush;

// Base for tools that paint with a round brush. Strokes come in fractions of the photograph before
// cropping and may begin beside the picture, as long as the brush touches it.
class StrokeTool : public CanvasTool {
public:
    StrokeTool(PictureScene& scene, const ToolBrush& brush)
        : m_scene(scene)
        , m_brush(brush)
    {
    }

    bool leftMouseDown(const KXMouseEvent& event) override;
    void leftMouseDragged(const KXMouseEvent& event) override;
    void leftMouseUp(const KXMouseEvent& event) override;
    std::optional<QCursor> cursorAt(QPointF point) const override;

protected:
    virtual QCursor brushCursor() const = 0;
    virtual void beginStroke(const KXMouseEvent& press) = 0;
    virtual void drawTo(QPointF relativePoint, double pressure) = 0; // only a pen has less than 1
    virtual void endStroke() = 0;

    bool isDrawing() const { return m_isDrawing; }

    // As masks and other painted pictures take it: of the photograph's shorter side.
    double relativeRadius(double radius) const;

private:
    bool touchesPicture(QPointF point) const;

    PictureScene& m_scene;
    const ToolBrush& m_brush;
    bool m_isDrawing = false;
    double m_pressure = 1;
};
