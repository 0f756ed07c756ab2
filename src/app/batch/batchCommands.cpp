#include "batch/KXVeltrixBatchProcessing.h"
#include "document/BuildFeatures.h"
#include "document/KXDocument.h"
#include "hosts/KXSPluginModeManager.h"
#include "tables/commands.h"

// Begins with the look of the picture in the editor.
static void showBatchProcessing(KXDocument& document, const QVariant&)
{
    const auto& picture = document.imageProcessor();
    const auto layer = picture ? picture->activeLayer() : nullptr;
    auto& batch = KXVeltrixBatchProcessing::sharedBatchProcessing();
    batch.appliedPresetId = layer ? layer->presetUUID() : QString();
    batch.showBatchProcessingIfNeeded(document.appState()->currentWindow);
}

// A host program waits for its own picture.
static bool canShowBatchProcessing(KXDocument&, const QVariant&)
{
    return BuildFeatures::shared().files && !KXSPluginModeManager::sharedManager().isPluginMode();
}

static const bool registered = registerCommands({
    {COMMAND(KXUIIdBatch), .title = "Batch Processing...", .keys = {control('b')},
        .reaction = showBatchProcessing, .isPossible = canShowBatchProcessing},
});
