#include "commands/toolCommands.h"
#include "tools/ToolKind.h"

static const bool registered = registerTool({
    .mode = KXModeDenoise,
    .onEscape = [](KXDocument&) {}, // rendering the result takes too long for a slip
});

static const bool hasCommands = registerCommands({
    {COMMAND(KXUIIdSelectDenoise), .title = "Denoise", .keys = {control('d')},
        .isOn = isMode(KXModeDenoise)},
});
