#pragma once

#include "controls/KXButton.h"
#include "document/KXViewController.h"
#include "sliders/KXVeltrixSliderView.h"
#include "tools/BrushValue.h"

// Gives the pointer back to the canvas when it leaves.
class KXBrushControlView : public QWidget {
protected:
    void leaveEvent(QEvent* event) override;
};

// The round brush of the tool in use, that of masks or of clone and stamp: its values, presets and
// what the pressure of a pen changes.
class KXBrushControlController : public KXViewController {
public:
    KXVeltrixSliderView *brushRadiusSlider = nullptr, *softnessSlider = nullptr,
                        *opacitySlider = nullptr; // the first one shows the diameter
    QWidget* buttonsView = nullptr;
    std::vector<KXButton*> buttons; // of the presets, the largest brush first
    KXButton *penAdjustRadiusButton = nullptr, *penAdjustOpacityButton = nullptr;

protected:
    QWidget* makeView() override;
    void viewDidLoad() override;

private:
    void addSlider(
        QLayout* rows, KXVeltrixSliderView*& slider, const char* name, const BrushValue& value);
    void addPresets(QLayout* rows);
    void addPenButton(QLayout* row, KXButton*& button, const char* name, KXUIMark mark);
    void usePreset(int index);
    void validateSlidersValues();
    void validatePenButtons();

    bool m_cloneAndStampMode = false;
    KXBaseSettings* m_currentSettings = nullptr;
};
