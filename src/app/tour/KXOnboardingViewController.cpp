#include "tour/KXOnboardingViewController.h"

#include "defaults/KXSharedPropertyList.h"
#include "document/KXDocumentController.h"
#include "files/KXFileManager.h"
#include "tables/KXMode.h"

static constexpr char shownKey[] = "onboardingAlreadyShown";

static KXSharedPropertyList settingsFile()
{
    return KXSharedPropertyList(KXFileManager::containerDirectory() + "/settings.plist");
}

bool KXOnboardingViewController::onboardingAlreadyShown()
{
    return settingsFile().read().value_or(QVariantMap())[shownKey].toBool();
}

void KXOnboardingViewController::setOnboardingAlreadyShown()
{
    if (const auto saved = settingsFile().merge({{shownKey, true}}); !saved)
        qWarning("%ls", qUtf16Printable(saved.error().text));
}

void KXOnboardingViewController::startTransitFromOnboarding()
{
    if (KXDocumentController::sharedDocumentController()->hasFilesToOpen())
        mainModel->appState()->transitStartWithRelease(KXModeUnknown);
    else
        newUserTransitFromOnboarding();
}
