#include "commands/toolCommands.h"
#include "document/KXAppStateService.h"
#include "tools/ToolKind.h"
#include "tools/clone/KXCloneAndStampSettings.h"

static const bool registered = registerTool({
    .mode = KXModeClone,
    .brush = [](KXAppStateService& state) { return state.settings<KXCloneAndStampSettings>(); },
});

static const bool hasCommands = registerCommands({
    {COMMAND(KXUIIdSelectClone), .title = "Clone and Stamp", .keys = {control('j')},
        .isOn = isMode(KXModeClone)},
    {COMMAND(KXUIIdCloneApply), .reaction = applyTool},
});
