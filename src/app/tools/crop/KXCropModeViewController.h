#pragma once

#include "controls/KXButton.h"
#include "document/KXViewController.h"

#include <QLabel>

// The options of the crop tool.
class KXCropModeViewController : public KXViewController {
public:
    QLabel* sizeLabel = nullptr; // of the picture after Apply
    KXButton *resetButton = nullptr, *cancelButton = nullptr, *applyButton = nullptr;

    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    QWidget* makeView() override;
    void viewWillAppear() override { update(); }

private:
    void update();
};
