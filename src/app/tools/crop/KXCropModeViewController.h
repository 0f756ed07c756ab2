#pragma once

#include "tools/ToolStrip.h"

#include <QLabel>

// The options of the crop tool.
class KXCropModeViewController : public ToolStrip {
public:
    QLabel* sizeLabel = nullptr; // of the picture after Apply

    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    void addControls(QHBoxLayout* row) override { addOutlet(row, sizeLabel, "sizeLabel"); }
    void viewWillAppear() override { update(); }

private:
    void update();
};
