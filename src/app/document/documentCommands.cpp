#include "commands/commands.h"
#include "document/KXDocument.h"
#include "document/KXDocumentController.h"
#include "hosts/KXSPluginModeManager.h"
#include "looks/KXPresetService.h"
#include "looks/KXWorkspaceService.h"
#include "resources/KXSLocalization.h"

static void openDocument(KXDocument&, const QVariant&)
{
    KXDocumentController::sharedDocumentController()->openDocument();
}

static bool canOpenDocument(KXDocument&, const QVariant&)
{
    return KXDocumentController::sharedDocumentController()->canOpenDocument();
}

static void showPresetsFolder(KXDocument&, const QVariant&) { KXPresetService::showFolder(); }

static void showWorkspacesFolder(KXDocument&, const QVariant&) { KXWorkspaceService::showFolder(); }

static void exportToImage(KXDocument& document, const QVariant&) { document.exportToImage(); }

static bool canExportToImage(KXDocument& document, const QVariant&)
{
    return document.canExportToImage();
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
    {COMMAND(KXUIIdPresetsFolder), .title = "Show Looks Folder", .reaction = showPresetsFolder},
    {COMMAND(KXUIIdWorkspacesFolder), .title = "Show Workspaces Folder",
        .reaction = showWorkspacesFolder},
    {COMMAND(KXUIIdBatch), .title = "Batch Processing...", .keys = {control('b')}},
    {COMMAND(KXUIIdShare), .title = "Export and Share", .reaction = exportToImage,
        .isPossible = canExportToImage},
    {COMMAND(KXUIIdExportToImage), .title = "Export to Image...", .keys = {controlShift('e')},
        .reaction = exportToImage, .isPossible = canExportToImage},
    {COMMAND(KXUIIdPluginApply), .title = "Apply"},
    {COMMAND(KXUIIdPluginCancel), .title = "Cancel", .reaction = cancelPlugin},
});
