#include "tools/denoise/KXDenoiseSettings.h"

#include "document/RWCommon.h"
#include "processor/KXImageProcessor.h"

void KXDenoiseSettings::begin(KXImageProcessor& picture)
{
    const auto layer = picture.createLayer();
    layer->addLayer(picture.effectsProvider()->makeAdjustmentLayerWithIdentifier(
        "StilmereEffectAdjustmentLayer", layer));
    picture.setActiveLayer(layer);
    denoiseLayer = layer;
}

std::shared_ptr<KXEffectParameter> KXDenoiseSettings::denoiseEffectParameter() const
{
    return RWCommon::effectParameterWithIdentifier(
        "DullParameter", "VQRLStilmereEffect", denoiseLayer.lock());
}

const KXDenoisePreset* KXDenoiseSettings::strength() const
{
    const auto parameter = denoiseEffectParameter();
    const auto found = std::ranges::find_if(presets, [&](const KXDenoisePreset& preset) {
        return parameter && parameter->value() == double(preset.discreteValue);
    });
    return found == presets.end() ? nullptr : &*found;
}

void KXDenoiseSettings::applyStrengthPreset(const KXDenoisePreset& preset)
{
    const auto parameter = denoiseEffectParameter();
    if (!parameter || strength() == &preset)
        return;
    PictureChange change(denoiseLayer->owner(), PictureChange::Step{"Strength: " + preset.name});
    parameter->setValue(double(preset.discreteValue));
    parameter->setOptionalData(preset.effectsInfo, DataType::Markers);
}

bool KXDenoiseSettings::changesPicture() const { return strength() && denoiseLayer->amount() > 0; }
