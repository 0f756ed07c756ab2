#pragma once

#include "layers/filters.h"
#include "processor/KXImageProcessor.h"

// Gives the active layer the filters of the default workspace, as a new picture has them.
inline void addDefaultFilters(KXImageProcessor& processor)
{
    constexpr size_t count = 24; // those that follow are added by hand only
    const auto layer = processor.activeLayer();
    for (size_t i = 0; i < count; ++i) {
        const FilterKind& kind = filterKinds()[i];
        const auto filter = processor.effectsProvider()->makeAdjustmentLayerWithIdentifier(
            kind.identifier, layer);
        filter->setEnabled(kind.isNeutral);
        layer->addLayer(filter);
    }
}
