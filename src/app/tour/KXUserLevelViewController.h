#pragma once

#include "controls/KXButton.h"
#include "tour/KXOnboardingViewController.h"

// Asks how much of the editor a new user wants to see, and shows the panels accordingly.
class KXUserLevelViewController : public KXOnboardingViewController {
public:
    KXButton *amateurButton = nullptr, *proButton = nullptr, *superProButton = nullptr;

    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    QWidget* makeView() override;
    void newUserTransitFromOnboarding() override;

private:
    void setSelectedUserLevel(quint64 level);
};
