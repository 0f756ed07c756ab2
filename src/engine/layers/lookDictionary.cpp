#include "files/KXFileManager.h"
#include "layers/KXImageEffectID.h"
#include "layers/KXLayer.h"
#include "layers/developmentOfLook.h"
#include "layers/reducedPicture.h"
#include "picturefiles/Source.h"

#include <QUuid>

// How the filters of a layer are written as a look.

namespace {

// For thumbnails of the look: quicker to read. Empty when there is no such picture.
QString reducedCopy(const QString& path)
{
    constexpr int side = 512;
    const auto source = Source::open(path, side);
    if (!source)
        return {};
    const auto image = reducedPicture(**source, {side, side})
                           ->imageByApplyingOrientation((*source)->info().orientation);
    const QString copy = KXFileManager::temporaryDirectory() + '/'
        + QUuid::createUuid().toString(QUuid::WithoutBraces) + ".png";
    return image->CGImage().save(copy) ? copy : QString();
}

class LookWriter {
public:
    explicit LookWriter(bool withCameraProfile)
        : m_withCameraProfile(withCameraProfile)
    {
    }

    QVariantMap entryOf(const KXLayer& filter)
    {
        QVariantList effects, steps;
        for (const auto& effect : filter.effects())
            effects.append(entryOf(*effect));
        for (const auto& step : filter.subLayers())
            steps.append(entryOf(*step));
        QVariantMap entry{{"Identifier", filter.identifier()}, {"Enabled", filter.isEnabled()},
            {"Amount", filter.amount()}, {"BlendModeIdentifier", filter.blendMode().identifier()},
            {"Effects", effects}};
        if (!steps.isEmpty() && !filter.kind().isPainted) // what was painted is of one photograph
            entry["Sublayers"] = QVariantMap{{"AdjustmentLayers", steps}};
        return entry;
    }

    const QVariantMap& files() const { return m_files; }

private:
    // What is at its default is left out: another picture may have another one, such as the white
    // balance of its camera.
    QVariantMap entryOf(const KXImageEffect& effect)
    {
        QVariantMap parameters;
        for (const auto& parameter : effect.parameters())
            if (parameter->hasChanges() && (m_withCameraProfile || !isCameraProfile(*parameter)))
                parameters[parameter->identifier()] = entryOf(*parameter);
        return {{"Identifier", effect.idForPreset()}, {"Parameters", parameters}};
    }

    static bool isCameraProfile(const KXEffectParameter& parameter)
    {
        return parameter.optionalDataType() != DataType::None
            && parameter.parent()->idForPreset() == KXImageEffectID::developCommon();
    }

    QVariantMap entryOf(const KXEffectParameter& parameter)
    {
        QVariantMap entry{{"Value", parameter.sliderValue()}};
        if (parameter.optionalDataType() != DataType::None)
            entry.insert({{"OptionalDataType", int(parameter.optionalDataType())},
                {"OptionalData", parameter.optionalData()}});
        if (!parameter.path().isEmpty())
            m_files[parameter.path()] = parameter.file();
        if (parameter.optionalDataType() == DataType::Texture)
            if (const QString reduced = reducedCopy(parameter.file()); !reduced.isEmpty())
                m_files[parameter.path() + "_thumb"] = reduced;
        return entry;
    }

    const bool m_withCameraProfile;
    QVariantMap m_files; // readable files, by the path under which the data names them
};

} // namespace

QVariantMap KXLayer::serializeWithOptions(const QVariantMap& options) const
{
    LookWriter writer(options[kKXSerializationOptionsSaveDCPKey].toBool());
    const QVariantList choices = options["AdjustmentLayers"].toList();
    QVariantList filters;
    for (qsizetype i = 0; i < qsizetype(m_subLayers.size()); ++i) {
        const KXLayer& filter = *m_subLayers[i];
        const bool isChosen = choices.value(i).toMap().value("Serialize", true).toBool();
        if (!isChosen || filter.isHidden())
            continue;
        const QVariantMap entry = writer.entryOf(filter);
        const QVariantMap kept = filter.kind().isDevelopment ? developmentOfLook(entry) : entry;
        if (!kept.isEmpty())
            filters.append(kept);
    }
    return {{"AdjustmentLayers", filters}, {"CachedResources", writer.files()}};
}
