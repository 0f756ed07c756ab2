#include "document/KXDocument.h"
#include "looks/KXWorkspaceService.h"
#include "processor/KXPresetHelpers.h"
#include "tables/commands.h"

static void selectPreset(KXDocument& document, const QVariant& preset)
{
    if (const auto look = preset.value<KXPresetHelpers::Preset>())
        KXPresetHelpers::installLayersCreatedWithPreset(look, document.imageProcessor());
}

static void showPresetsFolder(KXDocument&, const QVariant&) { KXPresetService::showFolder(); }

static void showWorkspacesFolder(KXDocument&, const QVariant&) { KXWorkspaceService::showFolder(); }

static const bool registered = registerCommands({
    {COMMAND(KXUIIdPresetSelect), .reaction = selectPreset},
    {COMMAND(KXUIIdPresetsFolder), .title = "Show Looks Folder", .reaction = showPresetsFolder},
    {COMMAND(KXUIIdWorkspacesFolder), .title = "Show Workspaces Folder",
        .reaction = showWorkspacesFolder},
});
