#pragma once

#include "tools/masks/KXGradientModeController.h"

// The options of the radial gradient.
class KXRadialGradientModeController : public KXGradientModeController {
public:
    KXRadialGradientModeController()
        : KXGradientModeController(KXModeRadial, "Radial Mask")
    {
    }

    KXButton* invertButton = nullptr; // turns the mask inside out

protected:
    void addToolControls(QHBoxLayout* row) override;
};
