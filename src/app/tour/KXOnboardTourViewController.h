#pragma once

#include "controls/KXButton.h"
#include "tour/KXOnboardingViewController.h"

class QTextBrowser;

// A few pages that tell what the program is for. Return and Escape end them, too.
class KXOnboardTourViewController : public KXOnboardingViewController {
public:
    QTextBrowser* page = nullptr;
    KXButton* skipButton = nullptr;

protected:
    QWidget* makeView() override;
    void viewDidLoad() override;
    void viewDidAppear() override;
    void newUserTransitFromOnboarding() override;

private:
    void follow(const QUrl& link);
    void fitPicture();
    void skipPcView();
};
