#pragma once

#include "tools/BrushValueView.h"
#include "tools/masks/MaskStrip.h"

// The options of the brush that paints masks.
class KXDrawingModeController : public MaskStrip {
public:
    KXDrawingModeController()
        : MaskStrip(KXModeBrush, "Brush")
    {
    }

    KXButton *drawButton = nullptr, *eraseButton = nullptr;
    KXButton* brushButton = nullptr; // shows the brush, and opens its menu
    KXButton* presetsButton = nullptr; // opens the brush with its presets
    KXFineTuneTextField *sizeLabel = nullptr, *softnessLabel = nullptr, *opacityLabel = nullptr;
    KXButton *btnSize = nullptr, *btnSoftness = nullptr, *btnOpacity = nullptr;

    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    const char* applyTitle() const override { return "Done"; }
    void addToolControls(QHBoxLayout* row) override;
    void showSettings() override;

private:
    void addValue(QHBoxLayout* row, const BrushValue& value, KXFineTuneTextField*& label,
        const char* labelName, KXButton*& button, const char* buttonName);

    std::vector<BrushValueView*> m_values;
};
