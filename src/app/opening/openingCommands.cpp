#include "commands/commands.h"
#include "document/KXDocument.h"
#include "document/KXDocumentController.h"
#include "hosts/KXSPluginModeManager.h"
#include "resources/KXSLocalization.h"

static void openDocument(KXDocument&, const QVariant&)
{
    KXDocumentController::sharedDocumentController()->openDocument();
}

static bool canOpenDocument(KXDocument&, const QVariant&)
{
    const auto* controller = KXDocumentController::sharedDocumentController();
    return controller && controller->canOpenDocument();
}

static void cancelPlugin(KXDocument& document, const QVariant&)
{
    const auto cancel = [] { KXSPluginModeManager::sharedManager().cancelEditImage(); };
    if (!document.hasChanges())
        return cancel();
    const KXAlert question{
        localized("KXCustKeyPluginAlertMessage"), {}, {localized("Yes"), localized("No")}};
    KXDialogs::shared().alert(
        question, document.appState()->currentWindow, [=](KXAlertAnswer answer) {
            if (answer.button == 0)
                cancel();
        });
}

static const bool registered = registerCommands({
    {COMMAND(KXUIIdOpenDocument), .title = "Open Images...", .keys = {control('o')},
        .reaction = openDocument, .isPossible = canOpenDocument},
    {COMMAND(KXUIIdPluginApply), .title = "Apply"},
    {COMMAND(KXUIIdPluginCancel), .title = "Cancel", .reaction = cancelPlugin},
});
