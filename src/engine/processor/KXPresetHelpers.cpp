#include "processor/KXPresetHelpers.h"

#include "looks/KXLayerManager.h"
#include "looks/KXPresetConstants.h"
#include "looks/KXWorkspaceService.h"

static void adopt(const KXPresetHelpers::Preset& preset, const KXPresetHelpers::Layer& byLayer)
{
    byLayer->adoptLook(
        KXLayerManager::createLayersWithPreset(preset, byLayer, true), preset->uuid());
}

Result<> KXPresetHelpers::createPresetWithName(
    const QString& name, const Layer& layer, const QVariantMap& options)
{
    QVariantMap look = layer->serializeWithOptions(options);
    look[kKXPresetIdentifierKey] = name + '.' + KXPresetConstants::presetFileExtension();
    const auto preset = KXPresetService::createPresetWithDic(look, layer->effectsAmount());
    if (!preset)
        return preset.error();
    adopt(*preset, layer);
    return {};
}

Result<> KXPresetHelpers::updatePreset(const Preset& preset, const Layer& withLayer)
{
    const QVariantMap formerLayers = preset->layersInfo();
    const double formerAmount = preset->amount(), formerSavedAmount = preset->savedAmount();
    preset->setAmount(withLayer->effectsAmount());
    preset->setLayersInfo(withLayer->serialize());
    const Result<> stored = KXPresetService::updatePreset(preset);
    if (stored) {
        adopt(preset, withLayer);
    } else {
        preset->setAmount(formerSavedAmount);
        preset->setLayersInfo(formerLayers);
        preset->setAmount(formerAmount);
    }
    return stored;
}

void KXPresetHelpers::installLayersCreatedWithPreset(
    const Preset& preset, const Processor& withImageProcessor)
{
    withImageProcessor->finishDrawingInFilter();
    const Layer layer = withImageProcessor->activeLayer();
    withImageProcessor->historyManager()->registerHistoryWithActionName(
        QString("Preset %1: Activated").arg(preset->name()));
    // The list of filters stays as short as the user likes it. An empty one would hide the rest.
    auto workspace = KXWorkspaceService::workspaceOfLayer(*layer);
    if (workspace && workspace->filters().isEmpty())
        workspace = nullptr;
    layer->applyLook(KXLayerManager::createLayersWithPreset(preset, layer), preset->uuid(),
        {preset->amount(), preset->savedAmount()}, workspace);
}

void KXPresetHelpers::installBatchLayersCreatedWithPreset(
    const Preset& preset, const Layer& onLayer)
{
    onLayer->applyLook(KXLayerManager::createLayersWithPreset(preset, onLayer), preset->uuid(),
        {preset->amount(), preset->savedAmount()});
}
