#pragma once

#include "canvas/StrokeTool.h"
#include "tools/masks/EditedMask.h"

class KXBrushSettings;

// Paints the mask of the edited layer. A stroke is seen as it grows, in patches of the sharp
// picture; Shift leads it on from its end in a straight line.
class BrushTool : public StrokeTool {
public:
    explicit BrushTool(const Canvas& canvas);
    ~BrushTool() override;

    void finish(bool apply) override;
    bool rightMouseDown(const KXMouseEvent& event) override;
    void pictureDidMove() override;
    void sharpPictureDidCome() override;
    Renders renders() const override;

private:
    QCursor brushCursor() const override;
    void beginStroke(const KXMouseEvent& press) override;
    void drawTo(QPointF relativePoint, double pressure) override;
    void endStroke() override;
    void beginOnMask();
    void showPatches(bool isOn);

    const Canvas m_canvas;
    KXBrushSettings& m_brush;
    EditedMask m_edited;
    std::shared_ptr<KXMask> m_drawn; // during a stroke, which ends where it began
    bool m_showsPatches = false;
    bool m_hasPainted = false; // since the tool was chosen
};
