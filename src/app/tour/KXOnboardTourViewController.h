#pragma once

#include "controls/KXButton.h"
#include "tour/KXOnboardingViewController.h"

class QTextBrowser;

// A few pages that tell what the program is for. The picture of each leads to the next one, the
// last out of the tour.
class KXOnboardTourViewController : public KXOnboardingViewController {
public:
    QTextBrowser* page = nullptr;
    KXButton *nextButton = nullptr, *skipButton = nullptr;

protected:
    QWidget* makeView() override;
    void viewDidLoad() override;
    void viewDidAppear() override;
    void newUserTransitFromOnboarding() override;

private:
    void follow(const QUrl& link);
    QUrl nextPage() const;
    void pageDidChange();
    void fitPicture();
    void skipPcView();
};
