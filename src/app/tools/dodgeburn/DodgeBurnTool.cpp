#include "commands/toolReactions.h"
#include "document/KXDocument.h"
#include "tools/ToolKind.h"
#include "tools/dodgeburn/KXDodgeBurnSettings.h"

static const bool registered = registerTool({
    .mode = KXModeDodgeBurn,
    .brush
    = [](KXAppStateService& state) { return state.effectSettings<KXDodgeBurnSettings>().get(); },
    .onReturn = leaveEffect,
    .onReset =
        [](KXDocument& document) {
            if (const auto settings = document.appState()->effectSettings<KXDodgeBurnSettings>())
                resetFilterOf(document, settings->dodgeBurnLayer.lock());
        },
});
