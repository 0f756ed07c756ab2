#include "tools/ToolKind.h"

static const bool registered = registerTool({
    .mode = KXModeDenoise,
    .onEscape = [](KXDocument&) {}, // rendering the result takes too long for a slip
});
