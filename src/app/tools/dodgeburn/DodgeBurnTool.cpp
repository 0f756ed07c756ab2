#include "commands/toolCommands.h"
#include "document/KXDocument.h"
#include "tools/ToolKind.h"
#include "tools/dodgeburn/KXDodgeBurnSettings.h"

static void dodgeBurnLightenDarken(KXDocument& document, const QVariant&)
{
    const auto settings = document.appState()->effectSettings<KXDodgeBurnSettings>();
    if (settings && settings->state() != KXDodgeBurnSettings::Erase)
        settings->setState(settings->state() == KXDodgeBurnSettings::Dodge
                ? KXDodgeBurnSettings::Burn
                : KXDodgeBurnSettings::Dodge);
}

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

static const bool hasCommands = registerCommands({
    {COMMAND(KXUIIdDodgeBurnLightenDarken), .keys = {key('x')}, .reaction = dodgeBurnLightenDarken},
});
