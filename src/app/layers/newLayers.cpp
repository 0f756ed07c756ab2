#include "layers/newLayers.h"

#include "commands/KXUIMark.h"
#include "commands/KXUIValidator.h"

bool canAddLayer(KXDocument& document)
{
    return document.validator()->enabledMark(KXUIIdAddOriginalImageLayer);
}

static int indexAboveActiveLayer(const KXImageProcessor& processor)
{
    const auto& layers = processor.layers();
    return int(std::ranges::find(layers, processor.activeLayer()) - layers.begin()) + 1;
}

void addAdjustmentLayer(KXDocument& document)
{
    if (const auto processor = document.imageProcessor())
        processor->setActiveLayer(processor->createLayerAtIndex(indexAboveActiveLayer(*processor)));
}

void addImageLayer(KXDocument&) { }
