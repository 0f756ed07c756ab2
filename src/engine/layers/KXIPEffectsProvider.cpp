#include "layers/KXIPEffectsProvider.h"

#include "layers/filters.h"

const KXIPEffectsProvider* KXIPEffectsProvider::sharedEffectsProvider()
{
    static const KXIPEffectsProvider provider;
    return &provider;
}

KXLayer::Ref KXIPEffectsProvider::makeAdjustmentLayerWithIdentifier(
    const QString& identifier, const KXLayer::Ref& forSuperlayer) const
{
    return makeAdjustmentLayerWithIdentifier(identifier, {}, forSuperlayer);
}

KXLayer::Ref KXIPEffectsProvider::makeAdjustmentLayerWithIdentifier(const QString& identifier,
    const KXLayer::Refs& subLayers, const KXLayer::Ref& forSuperlayer) const
{
    const FilterKind* kind = filterKind(identifier);
    if (!kind)
        return nullptr;
    KXLayer::Refs steps = kind->subLayers.isEmpty() ? subLayers : KXLayer::Refs();
    for (qsizetype i = 0; i < kind->subLayers.size(); ++i) {
        const bool isGiven
            = i < qsizetype(subLayers.size()) && subLayers[i]->identifier() == kind->subLayers[i];
        steps.push_back(isGiven
                ? subLayers[i]
                : makeAdjustmentLayerWithIdentifier(kind->subLayers[i], forSuperlayer));
    }
    return std::make_shared<KXLayer>(
        *kind, steps, forSuperlayer ? forSuperlayer->pictureInfo() : PictureInfo());
}
