#pragma once

#include "menus/KXMenu.h"
#include "text/KXEditableTextField.h"
#include "text/KXFineTuneTextField.h"
#include "tools/ToolStrip.h"
#include "tools/crop/KXCropModeSettings.h"

class KXSSliderView;

// The options of the crop tool: size, ratio and angle of the frame, its guides, and the ways to
// turn the picture.
class KXCropModeViewController : public ToolStrip {
public:
    KXEditableTextField *widthTextField = nullptr, *heightTextField = nullptr; // of the picture
    KXButton *lockButton = nullptr, *btnRatio = nullptr;
    KXFineTuneTextField* angleFineTuneTextField = nullptr;
    KXSSliderView* angleSlider = nullptr; // degrees
    KXButton *ruleOfThirdsButton = nullptr, *goldenRationButton = nullptr;
    KXButton *rotateButton = nullptr, *flipHorButton = nullptr, *flipVertButton = nullptr;

    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    void addControls(QHBoxLayout* row) override;
    void viewWillAppear() override { update(); }

private:
    void addSizeField(QHBoxLayout* row, KXEditableTextField*& field, const char* name,
        const QString& title, Qt::Orientation side);
    void addRatio(QHBoxLayout* row);
    void addAngle(QHBoxLayout* row);
    void addGuides(QHBoxLayout* row);
    void addTurns(QHBoxLayout* row);

    KXCropModeSettings& settings() const;
    void openRatioMenu();
    void enterCustomAspectRatio();
    void setAngle(double degrees);
    void update();

    std::shared_ptr<KXMenu> m_ratioMenu;
};
