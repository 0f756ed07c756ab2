#pragma once

#include "tools/ToolStrip.h"
#include "tools/transform/KXTransformSettings.h"

// The options of free transform: size and angle of the layer, and the ways to mirror and turn it.
class KXTransformModeViewController : public ToolStrip {
public:
    QLabel* layerLabel = nullptr;
    KXButton* lockButton = nullptr;
    AngleView* angleView = nullptr;
    KXButton *rotateButton = nullptr, *flipHorButton = nullptr, *flipVertButton = nullptr;

    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    void addControls(QHBoxLayout* row) override;
    void viewWillAppear() override { update(); }

private:
    KXTransformSettings& settings() const;
    void addTurns(QHBoxLayout* row);
    void update();
};
