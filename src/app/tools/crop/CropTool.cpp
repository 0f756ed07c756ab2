#include "commands/notifications.h"
#include "document/KXDocument.h"
#include "tools/ToolKind.h"

static const bool registered = registerTool({
    .mode = KXModeCrop,
    .onReset =
        [](KXDocument& document) {
            postNotificationName(kKXCropResetNotification, document.appState());
        },
});
