#include "presets/KXLyr2017PresetsMigrationService.h"

#include "defaults/KXUserDefaults.h"
#include "dialogs/KXDialogs.h"
#include "files/KXFileManager.h"
#include "presets/importLooks.h"
#include "resources/KXSLocalization.h"

#include <QFileInfo>
#include <QPointer>

static constexpr char wasShownKey[] = "kKXLyr2017PresetMigraitionAlertWasShownKey";

// Its three editions kept their folders beside ours.
static QStringList lyr2017PresetsPaths()
{
    const QString folders = QFileInfo(KXFileManager::containerDirectory()).path();
    QStringList paths;
    for (const char* edition : {"", "na", "basic"})
        paths << KXFileManager::filePathsInDirectory(
            folders + "/H7QW2KZ9NC.com.tarvell.lyrafen2017" + edition + "/Presets", {"klp"});
    return paths;
}

static QStringList newPresetsToImport()
{
    QStringList paths = lyr2017PresetsPaths();
    paths.removeIf(
        [known = importedLyr2017Looks()](const QString& path) { return known.contains(path); });
    return paths;
}

// On the start screen nothing else shows it.
static void tellSuccess(QWidget* window)
{
    const KXAlert news{localized("Your looks of Lyrafen 2017 have been added."),
        localized("You can access these %1 looks from the %1 looks panel.")
            .arg(localized("KXCustKeyPresetDomain"))};
    KXDialogs::shared().alert(news, window, [](KXAlertAnswer) {});
}

void KXLyr2017PresetsMigrationService::migrateIfNeeded(QWidget* window)
{
    auto& defaults = KXUserDefaults::standardUserDefaults();
    const QStringList paths
        = defaults.boolForKey(wasShownKey) ? QStringList() : newPresetsToImport();
    if (paths.isEmpty())
        return;
    defaults.setObject(true, wasShownKey);
    defaults.synchronize();
    const KXAlert offer{
        localized("We’ve found custom presets in Lyrafen 2017, would you like to import them?"), {},
        {localized("Cancel"), localized("Import")}};
    KXDialogs::shared().alert(offer, window, [=, owner = QPointer(window)](KXAlertAnswer answer) {
        if (answer.button == 1)
            importLooks(paths, owner, [=] { tellSuccess(owner); });
    });
}
