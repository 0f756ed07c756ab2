// Filters that are set on the picture.

#include "commands/toolCommands.h"
#include "document/KXDocument.h"
#include "effects/KXActiveFilterModel.h"
#include "tools/ToolKind.h"

static void resetBand(KXDocument& document)
{
    const auto* filter = document.appState()->settings<KXActiveFilterModel>();
    resetFilterOf(document, filter->topBottomEffect.lock());
}

static const bool hasBiColor
    = registerTool({.mode = KXModeBiColor, .onReturn = leaveEffect, .onReset = resetBand});

static const bool hasGradient
    = registerTool({.mode = KXModeAdjGradient, .onReturn = leaveEffect, .onReset = resetBand});

static const bool hasVignette = registerTool({.mode = KXModeVingette, .onEscape = leaveEffect});

static const bool hasPipette = registerTool({.mode = KXModePipette, .onEscape = leaveEffect});

static const bool hasSunRays = registerTool({.mode = KXModeSunLightRays, .onEscape = leaveEffect});
