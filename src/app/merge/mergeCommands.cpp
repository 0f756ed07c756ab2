#include "commands/KXUIReaction.h"
#include "commands/notifications.h"
#include "document/KXDocument.h"
#include "tools/ToolKind.h"

// The merge dialog is no tool, but answers to the same keys.
static const bool registered = registerTool({
    .mode = KXModeHDRMerge,
    .onReturn
    = [](KXDocument& document) { postNotificationName(kKXCreateHDRNotification, &document); },
    .onEscape = [](KXDocument& document) { document.reaction()->reactionMark(KXUIIdCancelHDR); },
});
