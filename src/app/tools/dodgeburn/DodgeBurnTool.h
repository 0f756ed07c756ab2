#pragma once

#include "editors/FilterInUse.h"
#include "tools/dodgeburn/KXDodgeBurnSettings.h"
#include "tools/masks/MaskStrokeTool.h"

// Paints light and shade into a filter. Each stroke is a step of the document.
class DodgeBurnTool : public MaskStrokeTool {
public:
    DodgeBurnTool(const Canvas& canvas, std::shared_ptr<KXDodgeBurnSettings> settings);

private:
    QCursor brushCursor() const override;
    void beginStroke(const KXMouseEvent& press) override;
    void drawTo(QPointF relativePoint, double pressure) override;
    void endStroke() override;
    void beginOnMask();

    const std::shared_ptr<KXDodgeBurnSettings> m_settings;
    FilterInUse m_filter;
    KXDodgeBurnSettings::State m_state{}; // of the brush that draws
    std::shared_ptr<void> m_stroke; // for those who wait for its end
};
