#include "commands/KXUIReaction.h"
#include "commands/notifications.h"
#include "document/KXDocument.h"
#include "layers/KXBrushSettings.h"
#include "tools/ToolKind.h"

static void resetMask(KXDocument& document)
{
    postNotificationName(kKXResetToInitialMaskNotification, document.appState());
}

static const bool hasBrush = registerTool({
    .mode = KXModeBrush,
    .brush = [](KXAppStateService& state) { return state.settings<KXBrushSettings>(); },
    .onReturn = [](KXDocument& document) { document.reaction()->reactionMark(KXUIIdBrushApply); },
    .onReset = resetMask,
});

static const bool hasGradient = registerTool({.mode = KXModeGradient, .onReset = resetMask});

static const bool hasRadial = registerTool({.mode = KXModeRadial, .onReset = resetMask});
