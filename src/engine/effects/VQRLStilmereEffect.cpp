#include "effects/Denoise.h"
#include "effects/Effect.h"
#include "propertylists/KXPropertyList.h"
#include "resources/KXBundle.h"

// The noise reduction tool keeps the luminance, color and levels of its preset beside the number.
static DenoiseStrength fromPreset(const QVariantList& preset)
{
    if (preset.size() != 3)
        return {};
    return {.luminance = std::clamp(preset[0].toFloat(), 0.f, 100.f),
        .color = std::clamp(preset[1].toFloat(), 0.f, 100.f),
        .levels = std::clamp(preset[2].toInt(), 1, 5)};
}

static const QVariantList& presets()
{
    static const QVariantList all
        = KXPropertyList::read(appBundle().pathForResource("BundleDenoisePresetInfo", "plist"))
              .value_or(QVariant())
              .toList();
    return all;
}

static DenoiseStrength strengthOfPreset(const EffectValues& values)
{
    const QVariant own = values.data("DullParameter");
    if (own.isValid())
        return fromPreset(own.toList());
    for (const QVariant& entry : presets()) {
        const QVariantMap preset = entry.toMap();
        if (values["DullParameter"] <= preset["discreteValue"].toDouble())
            return fromPreset(preset["Effects"].toList());
    }
    return {};
}

static TileWork prepareStilmere(const EffectValues& values, const EffectInput& input)
{
    return [strength = strengthOfPreset(values),
               noise = measuredNoise(input.fullSizeSamples(), blotchesOfPhones)](
               const Place& place, Tile& tile) { denoise(tile, noise, strength, place.scale); };
}

static ParameterKind strengthWithPreset()
{
    ParameterKind parameter = range("DullParameter", 0, 40, 0);
    parameter.dataType = DataType::Markers;
    return parameter;
}

static const bool registered = registerEffect({
    .identifier = "VQRLStilmereEffect",
    .parameters = {strengthWithPreset()},
    .isNeutral = [](const EffectValues& values) { return values["DullParameter"] == 0; },
    .reach
    = [](const EffectValues& values,
          const Place& place) { return reachOfDenoise(strengthOfPreset(values), place.scale); },
    .prepare = prepareStilmere,
    .readsMap = true,
});
