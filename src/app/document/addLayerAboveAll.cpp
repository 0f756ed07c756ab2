#include "document/addLayerAboveAll.h"

#include "document/KXDocument.h"
#include "looks/KXWorkspaceService.h"

void addLayerAboveAll(KXDocument& document, const KXLayer::Ref& layer, const QString& stepName,
    const QString& layerName)
{
    const auto picture = document.imageProcessor();
    document.pictureHistory()->registerHistoryWithActionName(stepName);
    layer->setName(layerName);
    layer->developLayer(); // the step shall have it from the beginning
    picture->addLayer(layer, int(picture->layers().size()));
    picture->setActiveLayer(layer);
    KXWorkspaceService::resetToDefaultWorkspace(*picture->activeLayer());
}
