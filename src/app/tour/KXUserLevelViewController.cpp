#include "tour/KXUserLevelViewController.h"

#include "document/KXDocumentController.h"
#include "resources/KXSLocalization.h"
#include "tables/KXMode.h"
#include "theme/theme.h"
#include "views/KXAbstractBackgroundView.h"
#include "window/samplePictures.h"

std::vector<KXNotificationObserver> KXUserLevelViewController::notificationObserversForMainModel()
{
    return {{kKXOnboardingAutoCompleteNotification, mainModel->appState(),
        [this](bool isPhotograph) { setSelectedUserLevel(isPhotograph ? 3 : 0); }}};
}

QWidget* KXUserLevelViewController::makeView()
{
    auto* view = new KXAbstractBackgroundView;
    view->setBackgroundColor(theme().window);
    auto* rows = new QVBoxLayout(view);
    rows->setSpacing(2 * theme().margin);
    rows->addStretch();

    auto* question = new QLabel(localized("How much of the editor do you want to see?"));
    question->setFont(kitFont(22, QFont::DemiBold));
    rows->addWidget(question, 0, Qt::AlignHCenter);

    auto* levels = new QHBoxLayout;
    rows->addLayout(levels);
    levels->setSpacing(theme().margin);
    levels->addStretch();
    const auto add = [&](KXButton*& button, const char* name, const char* title, quint64 level) {
        addOutlet(levels, button, name);
        button->setText(localized(title));
        button->setFont(kitFont(14));
        button->setFixedSize(200, 64);
        QObject::connect(button, &QAbstractButton::clicked, view,
            [this, level] { setSelectedUserLevel(level); });
    };
    add(amateurButton, "amateurButton", "Only Looks", 1);
    add(proButton, "proButton", "Looks and Filters", 2);
    add(superProButton, "superProButton", "Everything", 3);
    levels->addStretch();
    rows->addStretch();
    return view;
}

// The panels follow when a picture stands. A kept document brings its own filters: level 0.
void KXUserLevelViewController::setSelectedUserLevel(quint64 level)
{
    setOnboardingAlreadyShown();
    mainModel->appState()->userLevel = level;
    mainModel->appState()->adjustPanelsForUserLevels();
    startTransitFromOnboarding();
}

void KXUserLevelViewController::newUserTransitFromOnboarding()
{
    mainModel->appState()->transitStartWithRelease(KXModeUnknown);
    KXDocumentController::sharedDocumentController()->openFiles(samplePictures());
}
