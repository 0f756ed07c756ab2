#include "tools/ToolKind.h"
#include "tools/masks/GradientTool.h"

static const bool hasGradient = registerTool({
    .mode = KXModeGradient,
    .canvasTool = [](const Canvas& canvas) { return std::make_unique<LinearGradientTool>(canvas); },
    .onReset = resetMask,
});

static const bool hasRadial = registerTool({
    .mode = KXModeRadial,
    .canvasTool = [](const Canvas& canvas) { return std::make_unique<RadialGradientTool>(canvas); },
    .onReset = resetMask,
});
