#pragma once

#include "document/KXViewController.h"

// Base of what a new user sees before the start screen, in a mode of its own and only once.
class KXOnboardingViewController : public KXViewController {
public:
    static bool onboardingAlreadyShown();

protected:
    void setOnboardingAlreadyShown();
    void startTransitFromOnboarding(); // photographs that came meanwhile go first
    virtual void newUserTransitFromOnboarding() = 0; // without any
};
