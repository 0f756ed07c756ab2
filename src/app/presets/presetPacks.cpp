#include "presets/presetPacks.h"

#include "defaults/KXUserDefaults.h"
#include "dialogs/KXDialogs.h"
#include "looks/KXPresetConstants.h"
#include "looks/KXPresetService.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"
#include "time/threads.h"

static constexpr char folderKey[] = "KXOpenCustomPresetPackPanelRecentDirectoryURLKey";

static void processPresetPackWithURL(const QUrl& url)
{
    performBackgroundBlock([=] { return KXPresetService::addPresetPackWithContentOfURL(url); },
        [=](bool isAdded) {
            const QString text = isAdded
                ? localized("'%1' has been successfully added.").arg(url.fileName())
                : localized("Oops. Something went wrong.");
            KXDialogs::shared().alert({text}, nullptr, [](KXAlertAnswer) {});
        });
}

void addCustomPresetPack()
{
    const auto panel = std::make_shared<KXFilePanel>();
    panel->allowedFileTypes = {KXPresetConstants::presetPackFileExtension()};
    panel->directory = KXUserDefaults::standardUserDefaults().URLForKey(folderKey).toLocalFile();
    KXDialogs::shared().filePanel(panel, nullptr, [=](bool ok) {
        if (!ok || panel->URLs.isEmpty())
            return;
        KXUserDefaults::standardUserDefaults().setObject(
            QUrl::fromLocalFile(panel->directory).toString(), folderKey);
        KXEditImageScreenAction::addCustomPresetPack().fire();
        processPresetPackWithURL(panel->URLs.front());
    });
}
