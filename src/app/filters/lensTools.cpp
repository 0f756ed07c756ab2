#include "commands/toolCommands.h"
#include "document/KXDocument.h"
#include "tools/ToolKind.h"

// Perspective is the last group of the develop filter, lens correction the first.
static ToolKind::Action resetGroup(bool isLast)
{
    return [=](KXDocument& document) {
        const auto processor = document.imageProcessor();
        const auto layer = processor ? processor->activeLayer() : nullptr;
        if (!layer || !layer->isLayerWithLens())
            return;
        const auto groups = layer->developLayer()->effects().front()->groups();
        if (groups.empty())
            return;
        for (const auto& parameter : (isLast ? groups.back() : groups.front())->parameters)
            parameter->reset();
    };
}

static const bool hasLensCorrection
    = registerTool({.mode = KXModeFilterLensCorrection, .onReset = resetGroup(false)});

static const bool hasPerspective
    = registerTool({.mode = KXModeFilterTransform, .onReset = resetGroup(true)});

static const bool hasCommands = registerCommands({
    {COMMAND(KXUIIdSpecialFilterLensCorrection), .title = "Lens Correction"},
    {COMMAND(KXUIIdSpecialFilterTransform), .title = "Transform"},
});
