#pragma once

#include "layers/KXLayer.h"
#include "looks/KXPreset.h"

// Makes the filters that a look describes, for a layer but not yet in it. Any thread.
class KXLayerManager {
public:
    static KXLayer::Refs createLayersWithPreset(const std::shared_ptr<const KXPreset>& preset,
        const KXLayer::Ref& forLayer, bool forThumbnail = false);

    // Thumbnails read reduced copies of textures, and keep no files.
    static KXLayer::Refs createLayersWithPresetDict(
        const QVariantMap& dictionary, const KXLayer::Ref& forLayer, bool forThumbnail);
    // Steps inside a filter have the copies of the whole look.
    static KXLayer::Refs createLayersWithPresetDict(const QVariantMap& dictionary,
        const QVariantMap& cachedResources, const KXLayer::Ref& forLayer, bool forThumbnail);
};
