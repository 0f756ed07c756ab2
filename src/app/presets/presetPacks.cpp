#include "presets/presetPacks.h"

#include "defaults/KXUserDefaults.h"
#include "dialogs/KXDialogs.h"
#include "looks/KXPresetConstants.h"
#include "looks/KXPresetService.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"
#include "time/threads.h"

#include <QFileInfo>
#include <QPointer>
#include <QWidget>

static constexpr char folderKey[] = "KXOpenCustomPresetPackPanelRecentDirectoryURLKey";

static KXAlert newsOf(const QUrl& pack, const Result<>& added)
{
    const QString domain = localized("KXCustKeyPresetDomain");
    if (added)
        return {localized("'%1' has been successfully added.")
                    .arg(QFileInfo(pack.toLocalFile()).completeBaseName()),
            localized("You can access these %1 looks from the %1 looks panel.").arg(domain)};
    return {localized("Oops. Something went wrong."),
        localized("The %1 look pack wasn't added to your collection\n\nCheck if you have the "
                  "right %1 look pack or try again.")
                .arg(domain)
            + "\n\n" + added.error().text};
}

void processPresetPackWithURL(const QUrl& url, QWidget* window)
{
    performBackgroundBlock([=] { return KXPresetService::addPresetPackWithContentOfURL(url); },
        [=, window = QPointer(window)](const Result<>& added) {
            KXDialogs::shared().alert(newsOf(url, added), window, [](KXAlertAnswer) {});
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
        processPresetPackWithURL(panel->URLs.front(), nullptr);
    });
}
