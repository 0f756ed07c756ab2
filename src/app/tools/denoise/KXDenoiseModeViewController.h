#pragma once

#include "editors/HistoryGesture.h"
#include "menus/KXMenu.h"
#include "sliders/KXVeltrixSliderView.h"
#include "tools/ToolStrip.h"
#include "tools/denoise/KXDenoiseSettings.h"

// The options of noise reduction: one of a few strengths, and how much of it is mixed in.
class KXDenoiseModeViewController : public ToolStrip {
public:
    KXButton* btnStrenthPresets = nullptr; // opens the menu of strengths
    KXVeltrixSliderView* sliderView = nullptr;

    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    bool endsByEscape() const override { return false; }
    void addControls(QHBoxLayout* row) override;

private:
    KXDenoiseSettings& settings() const;
    void openStrengthMenu();
    void changeAmount(double percent);
    void update();

    std::shared_ptr<KXMenu> m_menu;
    HistoryGesture m_gesture;
};
