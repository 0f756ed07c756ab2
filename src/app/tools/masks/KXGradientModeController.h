#pragma once

#include "tools/masks/MaskStrip.h"

// The options of the linear gradient.
class KXGradientModeController : public MaskStrip {
public:
    KXGradientModeController()
        : MaskStrip(KXModeGradient, "Gradient Mask")
    {
    }

    KXButton *addModeButton = nullptr, *subtractModeButton = nullptr;

protected:
    using MaskStrip::MaskStrip;
    void addToolControls(QHBoxLayout* row) override;
};
