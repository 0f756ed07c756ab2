#include "commands/toolCommands.h"
#include "document/KXAppStateService.h"
#include "tools/ToolKind.h"
#include "tools/erase/KXEraseSettings.h"

static const bool registered = registerTool({
    .mode = KXModeErase,
    .brush = [](KXAppStateService& state) { return state.settings<KXEraseSettings>(); },
});

static const bool hasCommands = registerCommands({
    {COMMAND(KXUIIdSelectErase), .title = "Erase", .keys = {control('e')},
        .isOn = isMode(KXModeErase)},
    {COMMAND(KXUIIdEraseApply), .reaction = applyTool},
});
