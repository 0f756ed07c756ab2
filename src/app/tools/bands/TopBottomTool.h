#pragma once

#include "canvas/CanvasTool.h"
#include "editors/FilterInUse.h"
#include "tools/bands/KXTopBottomViewModel.h"
#include "tools/controls/KXGradientControlView.h"

// The band of a filter on the picture, to be moved, turned and pulled apart.
class TopBottomTool : public CanvasTool {
public:
    explicit TopBottomTool(const Canvas& canvas);

    bool leftMouseDown(const KXMouseEvent& press) override;
    void leftMouseDragged(const KXMouseEvent& event) override { m_lines.leftMouseDragged(event); }
    void leftMouseUp(const KXMouseEvent& event) override { m_lines.leftMouseUp(event); }
    std::optional<QCursor> cursorAt(QPointF point) const override;
    void paint(QPainter& painter) const override { m_lines.paint(painter); }

private:
    void showBand();
    void linesDidChange(bool isDragging);

    const Canvas m_canvas;
    KXTopBottomViewModel m_band;
    KXGradientControlView m_lines;
    FilterInUse m_filter;
};
