#pragma once

#include "layers/KXLayer.h"

// Makes filters. For any thread.
class KXIPEffectsProvider {
public:
    static const KXIPEffectsProvider* sharedEffectsProvider();

    // A new filter at its defaults for that layer, not yet in it. Null for an unknown kind.
    KXLayer::Ref makeAdjustmentLayerWithIdentifier(
        const QString& identifier, const KXLayer::Ref& forSuperlayer = {}) const;
    // With these as its steps; a filter that always has certain steps takes those that are right.
    KXLayer::Ref makeAdjustmentLayerWithIdentifier(const QString& identifier,
        const KXLayer::Refs& subLayers, const KXLayer::Ref& forSuperlayer = {}) const;
};
