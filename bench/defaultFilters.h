#pragma once

#include "layers/filters.h"
#include "processor/KXImageProcessor.h"

// Gives the active layer the filters of the default workspace, as a new picture has them.
inline void addDefaultFilters(KXImageProcessor& processor)
{
    const auto layer = processor.activeLayer();
    for (const FilterKind& kind : defaultFilters()) {
        const auto filter = processor.effectsProvider()->makeAdjustmentLayerWithIdentifier(
            kind.identifier, layer);
        filter->setEnabled(kind.isNeutral);
        layer->addLayer(filter);
    }
}
