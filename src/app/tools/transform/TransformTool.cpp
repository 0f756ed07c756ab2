#include "commands/toolCommands.h"
#include "document/KXMode.h"

static const bool hasCommands = registerCommands({
    {COMMAND(KXUIIdSelectTransform), .title = "Free Transform", .keys = {control('t')},
        .isOn = isMode(KXModeTransform)},
    {COMMAND(KXUIIdTransformApply), .reaction = applyTool},
});
