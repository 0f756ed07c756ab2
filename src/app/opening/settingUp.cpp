#include "opening/settingUp.h"

#include "defaults/KXUserDefaults.h"
#include "dialogs/KXWidgetDialogs.h"
#include "files/KXFileManager.h"
#include "keys/dialogKeys.h"
#include "opening/readThumbnail.h"
#include "rendering/KXVqrlService.h"
#include "resources/KXBundle.h"
#include "resources/KXServiceUtils.h"
#include "theme/theme.h"

#include <QFile>

static QString containerIdentifier()
{
    const QString bundleIdentifier = appBundle().infoDictionary()["CFBundleIdentifier"].toString();
    return KXServiceUtils::containerIdentifier() + '.' + bundleIdentifier;
}

void setUpUserData()
{
    KXVqrlProcessorConfigManager::loadFromFile(appBundle().pathForResource("KXVqrlConfig", "json"));
    KXFileManager::configureWithContainerIdentifier(containerIdentifier());
    KXUserDefaults::standardUserDefaults().registerDefaults(
        appBundle().dictionaryFromPlistNamed("UserDefaults"));
}

// With all filters open the list would be higher than any screen. An existing file stays, as it
// holds the user's choice.
static void collapseMostFilters()
{
    const QString file = "FiltersExpandedStates";
    QFile::copy(appBundle().pathForResource(file, "plist"),
        KXFileManager::containerDirectory() + '/' + file);
}

void setUpWindows()
{
    collapseMostFilters();
    KXDialogs::setShared(std::make_unique<KXWidgetDialogs>(readThumbnail));
    useDarkTheme();
    returnKeysToDialogs();
}
