#pragma once

#include "tools/masks/EditedMask.h"
#include "tools/masks/MaskStrokeTool.h"

class KXBrushSettings;

// Paints the mask of the edited layer. Shift leads a stroke on from its end in a straight line.
class BrushTool : public MaskStrokeTool {
public:
    explicit BrushTool(const Canvas& canvas);

    void finish(bool apply) override;
    bool rightMouseDown(const KXMouseEvent& event) override;
    void pictureDidMove() override;

private:
    QCursor brushCursor() const override;
    void beginStroke(const KXMouseEvent& press) override;
    void drawTo(QPointF relativePoint, double pressure) override;
    void beginOnMask();

    KXBrushSettings& m_brush;
    EditedMask m_edited;
    bool m_hasPainted = false; // since the tool was chosen
};
