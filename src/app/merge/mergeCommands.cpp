#include "commands/KXUIReaction.h"
#include "commands/commands.h"
#include "commands/notifications.h"
#include "document/KXLyrDocument.h"
#include "tools/ToolKind.h"

static void createHDR(KXDocument& document, const QVariant& choice)
{
    if (auto* merged = dynamic_cast<KXLyrDocument*>(&document))
        merged->reactionKXUIIdCreateHDR(choice.toMap());
}

static void cancelHDR(KXDocument& document, const QVariant&)
{
    if (auto* merged = dynamic_cast<KXLyrDocument*>(&document))
        merged->reactionKXUIIdCancelHDR();
}

// The merge dialog is no tool, but answers to the same keys.
static const bool registered = registerTool({
    .mode = KXModeHDRMerge,
    .onReturn
    = [](KXDocument& document) { postNotificationName(kKXCreateHDRNotification, &document); },
    .onEscape = [](KXDocument& document) { document.reaction()->reactionMark(KXUIIdCancelHDR); },
});

static const bool hasCommands = registerCommands({
    {COMMAND(KXUIIdCreateHDR), .reaction = createHDR},
    {COMMAND(KXUIIdCancelHDR), .reaction = cancelHDR},
});
