#include "looks/KXLayerManager.h"

#include "effects/KXDCPHelper.h"
#include "history/KXHistoryManager.h"
#include "layers/KXIPEffectsProvider.h"
#include "layers/developmentOfLook.h"
#include "light/whiteBalance.h"

#include <QFileInfo>

namespace {

class LookReader {
public:
    LookReader(const QVariantMap& copies, const KXLayer::Ref& layer, bool isThumbnail)
        : m_copies(copies)
        , m_layer(layer)
        , m_isThumbnail(isThumbnail)
    {
    }

    KXLayer::Refs filters(const QVariantMap& dictionary) const
    {
        KXLayer::Refs filters;
        for (const QVariant& entry : dictionary["AdjustmentLayers"].toList())
            if (const KXLayer::Ref filter = made(kept(entry.toMap())))
                filters.push_back(filter);
        return filters;
    }

private:
    // Looks of earlier versions hold more than that.
    static QVariantMap kept(const QVariantMap& entry)
    {
        return entry["Identifier"] == developmentFilter().identifier ? developmentOfLook(entry)
                                                                     : entry;
    }

    // Null for a filter that this version of the program doesn't know, and for an empty entry.
    KXLayer::Ref made(const QVariantMap& entry) const
    {
        const auto* provider = KXIPEffectsProvider::sharedEffectsProvider();
        const KXLayer::Ref filter = provider->makeAdjustmentLayerWithIdentifier(
            entry["Identifier"].toString(), filters(entry["Sublayers"].toMap()), m_layer);
        if (!filter)
            return nullptr;
        if (entry.contains("Enabled"))
            filter->setEnabled(entry["Enabled"].toBool());
        if (entry.contains("Amount"))
            filter->setAmount(entry["Amount"].toDouble());
        if (entry.contains("BlendModeIdentifier"))
            filter->setBlendMode(
                KXBlendMode::blendModeWithIdentifier(entry["BlendModeIdentifier"].toString()));
        for (const QVariant& effect : entry["Effects"].toList())
            fill(*filter, effect.toMap());
        return filter;
    }

    void fill(const KXLayer& filter, const QVariantMap& entry) const
    {
        QString identifier = entry["Identifier"].toString();
        const bool isRaw = identifier.startsWith("VQRLRaw");
        if (isRaw)
            identifier.replace("VQRLRaw", "VQRL");
        const QVariantMap values = entry["Parameters"].toMap();
        for (const auto& effect : filter.effects()) {
            if (effect->idForPreset() != identifier)
                continue;
            for (const auto& parameter : effect->parameters()) {
                parameter->setFillFromPreset(true);
                if (const auto value = values.find(parameter->identifier()); value != values.end())
                    fill(*parameter, value->toMap(), isRaw);
            }
        }
    }

    void fill(KXEffectParameter& parameter, const QVariantMap& entry, bool isRaw) const
    {
        parameter.setIsNamedByLook(true);
        double value = entry["Value"].toDouble();
        if (isRaw && parameter.identifier() == "Temperature") // kelvin, whatever this picture has
            value = kelvinOfSlider(value, true);
        parameter.setValue(parameter.valueOfSlider(value));

        const auto type = DataType(entry["OptionalDataType"].toInt());
        parameter.setOptionalData(readable(entry["OptionalData"], type), type);
    }

    QVariant readable(const QVariant& data, DataType type) const
    {
        if (type == DataType::Texture)
            return readablePath(data.toString(), {});
        if (type != DataType::NamedFile)
            return data;
        QVariantMap file = data.toMap();
        QVariant& path = file[KXParameterOptionalDataPathKey];
        path = readablePath(
            path.toString(), file[KXParameterOptionalDataOrigFileNameKey].toString());
        return file;
    }

    // The history keeps a copy under this path, so a stored document finds it when it is opened
    // again; the path of the copy itself would lead to a history that is gone by then.
    QString readablePath(const QString& named, const QString& fileName) const
    {
        if (m_isThumbnail && m_copies.contains(named + "_thumb"))
            return m_copies[named + "_thumb"].toString();
        QString path = m_copies[named].toString();
        if (path.isEmpty())
            return named;
        if (m_isThumbnail)
            return path;
        if (QFileInfo(path).suffix().compare("dcp", Qt::CaseInsensitive) == 0)
            if (const QString own = KXDCPHelper::copyDcpAtPath(path, fileName); !own.isEmpty())
                path = own;
        if (const auto history = m_layer ? m_layer->historyManager() : nullptr)
            history->updateCacheTextureWithPath(path);
        return path;
    }

    const QVariantMap m_copies;
    const KXLayer::Ref m_layer;
    const bool m_isThumbnail;
};

} // namespace

KXLayer::Refs KXLayerManager::createLayersWithPreset(
    const std::shared_ptr<const KXPreset>& preset, const KXLayer::Ref& forLayer, bool forThumbnail)
{
    return preset ? createLayersWithPresetDict(preset->serialize(), forLayer, forThumbnail)
                  : KXLayer::Refs();
}

KXLayer::Refs KXLayerManager::createLayersWithPresetDict(
    const QVariantMap& dictionary, const KXLayer::Ref& forLayer, bool forThumbnail)
{
    return createLayersWithPresetDict(
        dictionary, dictionary["CachedResources"].toMap(), forLayer, forThumbnail);
}

KXLayer::Refs KXLayerManager::createLayersWithPresetDict(const QVariantMap& dictionary,
    const QVariantMap& cachedResources, const KXLayer::Ref& forLayer, bool forThumbnail)
{
    return LookReader(cachedResources, forLayer, forThumbnail).filters(dictionary);
}
