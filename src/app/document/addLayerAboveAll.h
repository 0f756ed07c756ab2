#pragma once

#include "layers/KXLayer.h"

class KXDocument;

// A layer with the finished picture as something has changed it: above all others, which would work
// twice on it, and active, with the filters of a new picture at hand. One step of the history.
void addLayerAboveAll(KXDocument& document, const KXLayer::Ref& layer, const QString& stepName,
    const QString& layerName);
