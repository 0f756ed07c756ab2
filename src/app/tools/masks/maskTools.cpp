#include "tools/ToolKind.h"
#include "tools/masks/EditedMask.h"

static const bool hasGradient = registerTool({.mode = KXModeGradient, .onReset = resetMask});

static const bool hasRadial = registerTool({.mode = KXModeRadial, .onReset = resetMask});
