#pragma once

#include "controls/KXButton.h"
#include "document/KXViewController.h"
#include "sliders/KXVeltrixSliderView.h"
#include "tables/KXUIMark.h"
#include "tools/masks/MaskValue.h"

// What can be done with the mask of the edited layer, and how dense and soft it is.
class KXMaskFunctionsController : public KXViewController {
public:
    KXButton *btnFill = nullptr, *btnInvert = nullptr, *btnCopy = nullptr, *btnPaste = nullptr;
    KXVeltrixSliderView *sliderViewDensity = nullptr, *sliderViewFeather = nullptr;

    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    QWidget* makeView() override;
    void viewDidLoad() override { takeLayer(); }

private:
    void addCommand(QLayout* row, KXButton*& button, const char* name, KXUIMark mark);
    void addSlider(
        QLayout* rows, KXVeltrixSliderView*& slider, const char* name, const MaskValue& value);

    void takeLayer();
    void showMask();
    void validateButtons();

    std::shared_ptr<KXLayer> m_layer; // the edited one, or null
    std::vector<std::pair<KXButton*, KXUIMark>> m_commands;
    std::vector<std::function<void()>> m_showValues;
    HistoryGesture m_gesture;
    KXObservers m_maskObservers;
};
