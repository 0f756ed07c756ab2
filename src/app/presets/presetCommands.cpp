#include "commands/commands.h"
#include "looks/KXPresetService.h"
#include "looks/KXWorkspaceService.h"

static void showPresetsFolder(KXDocument&, const QVariant&) { KXPresetService::showFolder(); }

static void showWorkspacesFolder(KXDocument&, const QVariant&) { KXWorkspaceService::showFolder(); }

static const bool registered = registerCommands({
    {COMMAND(KXUIIdPresetsFolder), .title = "Show Looks Folder", .reaction = showPresetsFolder},
    {COMMAND(KXUIIdWorkspacesFolder), .title = "Show Workspaces Folder",
        .reaction = showWorkspacesFolder},
});
