#include "tools/ToolKind.h"
#include "tools/masks/GradientTool.h"
#include "tools/masks/KXRadialGradientModeController.h"

static const bool hasGradient = registerTool({
    .mode = KXModeGradient,
    .canvasTool = [](const Canvas& canvas) { return std::make_unique<LinearGradientTool>(canvas); },
    .strip = [] { return std::make_shared<KXGradientModeController>(); },
    .onReset = resetMask,
});

static const bool hasRadial = registerTool({
    .mode = KXModeRadial,
    .canvasTool = [](const Canvas& canvas) { return std::make_unique<RadialGradientTool>(canvas); },
    .strip = [] { return std::make_shared<KXRadialGradientModeController>(); },
    .onReset = resetMask,
});
