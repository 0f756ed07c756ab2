#pragma once

#include "menus/KXMenu.h"
#include "tools/ToolStrip.h"
#include "tools/crop/KXCropModeSettings.h"

// The options of the crop tool: size, ratio and angle of the frame, its guides, and the ways to
// turn the picture.
class KXCropModeViewController : public ToolStrip {
public:
    KXButton *lockButton = nullptr, *btnRatio = nullptr;
    AngleView* angleView = nullptr;
    KXButton *ruleOfThirdsButton = nullptr, *goldenRationButton = nullptr;
    KXButton *rotateButton = nullptr, *flipHorButton = nullptr, *flipVertButton = nullptr;

    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    void addControls(QHBoxLayout* row) override;
    void viewWillAppear() override { update(); }

private:
    void addRatio(QHBoxLayout* row);
    void addAngle(QHBoxLayout* row);
    void addGuides(QHBoxLayout* row);
    void addTurns(QHBoxLayout* row);

    KXCropModeSettings& settings() const;
    void openRatioMenu();
    void enterCustomAspectRatio();
    void update();

    std::shared_ptr<KXMenu> m_ratioMenu;
};
