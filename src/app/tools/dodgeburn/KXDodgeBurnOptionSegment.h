#pragma once

#include "tools/ToolStrip.h"
#include "tools/dodgeburn/KXDodgeBurnSettings.h"

class BrushValueView;

// The options of the brushes for light and shade.
class KXDodgeBurnOptionSegment : public ToolStrip {
public:
    KXButton *dodgeButton = nullptr, *burnButton = nullptr, *eraseButton = nullptr;
    BrushValueView *size = nullptr, *strength = nullptr, *softness = nullptr;

    void setMainModel(std::shared_ptr<KXDocument> model) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    bool hasCancel() const override { return false; }
    void addControls(QHBoxLayout* row) override;

private:
    void update();

    std::shared_ptr<KXDodgeBurnSettings> m_settings;
};
