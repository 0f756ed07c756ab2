#include "document/looks.h"

#include "history/KXHistoryManager.h"
#include "looks/KXLayerManager.h"
#include "processor/KXImageProcessor.h"

std::shared_ptr<KXPreset> lookNamed(const QString& name, const QString& inGroup)
{
    for (const auto& look : KXPresetService::loadPresetsFromGroupIdentifier(inGroup)) {
        if (look->name() == name)
            return look;
    }
    return nullptr;
}

void applyLook(
    const std::shared_ptr<KXPreset>& look, const std::shared_ptr<KXImageProcessor>& processor)
{
    if (!look || !processor)
        return;
    processor->finishDrawing(); // a gradient comes back with its filter
    const KXLayer::Ref layer = processor->activeLayer();
    processor->historyManager()->registerHistoryWithActionName(
        QString("Preset %1: Activated").arg(look->name()));
    layer->applyLook(KXLayerManager::createLayersWithPreset(look, layer), look->uuid());
}
