#include "document/KXAppStateService.h"
#include "tools/ToolKind.h"
#include "tools/clone/KXCloneAndStampSettings.h"

static const bool registered = registerTool({
    .mode = KXModeClone,
    .brush = [](KXAppStateService& state) { return state.settings<KXCloneAndStampSettings>(); },
});
