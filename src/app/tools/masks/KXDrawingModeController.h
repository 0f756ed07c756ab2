#pragma once

#include "tools/masks/BrushControls.h"
#include "tools/masks/MaskStrip.h"

// The options of the brush that paints masks.
class KXDrawingModeController : public MaskStrip {
public:
    KXDrawingModeController()
        : MaskStrip(KXModeBrush, "Brush")
    {
    }

    KXButton *drawButton = nullptr, *eraseButton = nullptr;
    BrushControls* brush = nullptr;

    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    void addToolControls(QHBoxLayout* row) override;
    void showSettings() override;
};
