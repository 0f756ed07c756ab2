#include "tables/ToolKind.h"
#include "tools/masks/GradientTool.h"
#include "tools/masks/KXBrushSettings.h"
#include "tools/masks/KXRadialGradientModeController.h"
#include "tools/masks/maskCommands.h"

static const bool hasGradient = registerTool({
    .mode = KXModeGradient,
    .command = {COMMAND(KXUIIdSelectGradient), .title = "Gradient Mask", .keys = {key('g')},
        .reaction = drawMask(KXModeGradient), .isPossible = canHaveMask, .hint = addLayerFirst},
    .picture = "gradient_mask",
    .canvasTool = [](const Canvas& canvas) { return std::make_unique<LinearGradientTool>(canvas); },
    .strip = [] { return std::make_shared<KXGradientModeController>(); },
    .touchItems =
        [] {
            return std::vector{maskOnTouchStrip(), touch::gap(), touch::reset(), touch::done()};
        },
    .touchNews = {kKXBrushSettingsShowMaskDidChangeNotification},
    .onReset = resetMask,
});

static const bool hasRadial = registerTool({
    .mode = KXModeRadial,
    .command = {COMMAND(KXUIIdSelectRadial), .title = "Radial Mask", .keys = {key('r')},
        .reaction = drawMask(KXModeRadial), .isPossible = canHaveMask, .hint = addLayerFirst},
    .picture = "radial_mask",
    .canvasTool = [](const Canvas& canvas) { return std::make_unique<RadialGradientTool>(canvas); },
    .strip = [] { return std::make_shared<KXRadialGradientModeController>(); },
    .touchItems =
        [] {
            return std::vector{maskOnTouchStrip(),
                touch::command("Invert", "radial_mask", KXUIIdRadialInvert), touch::gap(),
                touch::reset(), touch::done()};
        },
    .touchNews = {kKXBrushSettingsShowMaskDidChangeNotification},
    .onReset = resetMask,
});
