#pragma once

#include "processor/KXImageProcessor.h"

// Gives the active layer all filters of the catalogue, as a new picture has them.
inline void addDefaultFilters(KXImageProcessor& processor)
{
    const auto layer = processor.activeLayer();
    for (const QVariant& category : processor.effectsProvider()->effectsInfo())
        for (const QVariant& filter : category.toMap()["AdjustmentLayers"].toList())
            layer->addLayer(processor.effectsProvider()->makeAdjustmentLayerWithIdentifier(
                filter.toMap()["Identifier"].toString(), layer));
}
