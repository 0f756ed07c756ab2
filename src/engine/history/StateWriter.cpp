/*
 * Writes a picture's state as the property list that StateReader reads. dictionaryFromState goes
 * through the layers, each of which writes its effects, its mask and, by recursion, its sublayers.
 * At each level the unknown map that the reader kept is the base, and the known values go over it,
 * so what this program doesn't understand survives reading and writing. Pixels are handed to
 * fileOfMask, and only the name that it returns is stored.
 */
#include "history/StateFile.h"

#include "history/normalizing.h"

// What a later version has stored goes in first, so that the known values replace theirs.
static QVariantMap with(QVariantMap unknown, const QVariantMap& known)
{
    // Replaces whole entries and doesn't look into nested maps. Where one holds unknown things
    // too, as "Parameters" and "Sublayers" do, the caller has to merge it first.
    unknown.insert(known);
    return unknown;
}

static QVariantMap dictionaryFromValue(const EffectValues::Value& value)
{
    QVariantMap parameter{{"Value", value.value}};
    // Without data both keys are left out, and the reader takes a missing type as 0.
    if (value.dataType != DataType::None)
        parameter.insert({{"OptionalDataType", int(value.dataType)}, {"OptionalData", value.data}});
    return parameter;
}

static QVariantMap dictionaryFromEffect(const EffectState& effect)
{
    QVariantMap parameters = effect.unknown["Parameters"].toMap();
    for (const EffectValues::Value& value : effect.values.all()) {
        // A reference into the map: it finds what is unknown of this parameter, or makes a new
        // entry.
        QVariant& parameter = parameters[QString::fromStdString(value.identifier)];
        parameter = with(parameter.toMap(), dictionaryFromValue(value));
    }
    return with(effect.unknown,
        {{"Identifier", effect.kind->identifier}, {"Parameters", parameters},
            {"SelectedPreset", effect.selectedPresetId}});
}

// Each at the place that it had.
static QVariantList withUnknownEffects(QVariantList effects, const QVariantList& unknown)
{
    // Forwards, as each index counts the ones put in before it: A, B with the unknown list empty,
    // X, empty gives A, X, B. If fewer effects are left than there were, it goes to the end.
    for (qsizetype i = 0; i < unknown.size(); ++i)
        if (!unknown[i].toMap().isEmpty())
            effects.insert(std::min(i, effects.size()), unknown[i]);
    return effects;
}

static QVariantList listFromValues(const std::vector<ValueOfLook>& values)
{
    QVariantList list;
    // The name is stored once, as the reader gives it to all three values.
    for (const auto& [effect, before, given, whole] : values)
        list << QVariantMap{{"Effect", effect},
            {"Parameter", QString::fromStdString(given.identifier)},
            {"Before", dictionaryFromValue(before)}, {"Given", dictionaryFromValue(given)},
            {"Whole", dictionaryFromValue(whole)}};
    return list;
}

static QVariantMap dictionaryFromMask(const MaskState& mask, const FileOfMask& fileOfMask)
{
    QVariantMap dictionary = with(mask.unknown,
        {{"Enabled", mask.isEnabled}, {"Density", mask.density}, {"Feather", mask.feather},
            {"PaintingStarted", mask.paintingStarted}});
    // Without pixels there is no key, from which the reader knows that it has no file to look for.
    if (mask.pixels.exist())
        dictionary["File"] = fileOfMask(mask.pixels);
    return dictionary;
}

static QVariantList listFromTransform(const QTransform& t)
{
    // Must keep the order in which readTransform hands the numbers to QTransform.
    return {t.m11(), t.m12(), t.m21(), t.m22(), t.dx(), t.dy()};
}

static QVariantMap dictionaryFromLayer(const LayerState& layer, const FileOfMask& fileOfMask)
{
    QVariantList effects, subLayers;
    for (const auto& effect : layer.effects)
        effects.append(dictionaryFromEffect(*effect));
    for (const LayerState::Ref& subLayer : layer.subLayers)
        subLayers.append(dictionaryFromLayer(*subLayer, fileOfMask));

    // Merged beforehand, because the known "Effects" replace the unknown entry of the same name
    // below.
    effects = withUnknownEffects(effects, layer.unknown["Effects"].toList());
    QVariantMap dictionary = with(layer.unknown,
        {{"Identifier", layer.identifier}, {"Enabled", layer.isEnabled}, {"Amount", layer.amount},
            {"BlendModeIdentifier", layer.blendMode}, {"Effects", effects},
            {"Sublayers",
                with(layer.unknown["Sublayers"].toMap(), {{"AdjustmentLayers", subLayers}})},
            {"ID", layer.id}, {"Name", layer.name}, {"Hidden", layer.isHidden},
            {"IsAdjustmentLayer", layer.isAdjustmentLayer}, {"EffectsAmount", layer.effectsAmount},
            {"BlendModeModified", layer.blendModeModified},
            {"WorksAtOutputSize", layer.worksAtOutputSize}, {"PresetUUID", layer.presetUUID},
            {"WorkspaceIdentifier", layer.workspaceIdentifier},
            {"TextureScaleMode", layer.textureScaleMode},
            {"TextureUpright", layer.isTextureUpright},
            {"Mask", dictionaryFromMask(*layer.mask, fileOfMask)}});
    // The key marks a layer as an image, even with an empty name, which stands for the opened
    // photograph. A layer whose picture is missing has no source, but keeps its name this way.
    if (layer.source || !layer.textureName.isEmpty()) {
        dictionary["Texture"] = layer.textureName;
        QVariantMap lens;
        for (const QString& parameter : layer.openedLens.keys())
            lens[parameter] = layer.openedLens[parameter];
        dictionary["OpenedLens"] = lens;
    }
    // Without the amount, the reader falls back on that of the effects.
    if (!layer.developedByLook.empty())
        dictionary.insert({{"DevelopedByLook", listFromValues(layer.developedByLook)},
            {"SavedLookAmount", layer.savedLookAmount}});
    // A missing key means that the picture is stretched to the canvas.
    if (layer.affineTransform)
        dictionary["AffineTransform"] = listFromTransform(*layer.affineTransform);
    return dictionary;
}

QVariantMap dictionaryFromState(const PictureState& state, const FileOfMask& fileOfMask)
{
    QVariantList layers;
    for (const LayerState::Ref& layer : state.layers)
        layers.append(dictionaryFromLayer(*layer, fileOfMask));
    // Both marks are set whatever form the state was read from, as the reader has turned the lens
    // values by then. Without the second one, the next reading would turn them again.
    QVariantMap dictionary = with(state.unknown,
        {{"Layers", layers}, {"ActiveLayer", state.activeLayer}, {"Orientation", state.orientation},
            {isNormalizedKey, true}, {isTransformedAsSeenKey, true}});
    if (state.crop)
        dictionary["CropDescription"] = state.crop->cropDescriptionDictionary();
    return dictionary;
}
