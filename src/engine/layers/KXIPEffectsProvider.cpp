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

static QVariantMap entry(const FilterKind& filter)
{
    QVariantMap info{{"Identifier", filter.identifier}, {"Name", filter.name},
        {"InfoDescription", filter.tooltip}, {"InfoImageName", filter.picture}};
    if (!filter.rawName.isEmpty())
        info["NameRAW"] = filter.rawName;
    return info;
}

QVariantList KXIPEffectsProvider::effectsInfo() const
{
    QVariantList categories;
    for (const char* category : {"Essential", "Issue Fixers", "Creative", "Professional", "Utility",
             "Veltrix 2019", "Develop", "Internal"}) {
        QVariantList filters;
        for (const FilterKind& filter : filterKinds())
            if (filter.categories.contains(category))
                filters << entry(filter);
        categories << QVariantMap{{"Name", category}, {"AdjustmentLayers", filters},
            {"HiddenForAddFiltersPanel", category == QLatin1String("Internal")}};
    }
    return categories;
}
