#include "document/KXAppStateService.h"
#include "tools/ToolKind.h"
#include "tools/erase/KXEraseSettings.h"

static const bool registered = registerTool({
    .mode = KXModeErase,
    .brush = [](KXAppStateService& state) { return state.settings<KXEraseSettings>(); },
});
