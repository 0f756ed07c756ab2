#pragma once

#include "basics/KXWeak.h"
#include "layers/KXLayer.h"
#include "tools/denoise/KXDenoisePreset.h"

class KXImageProcessor;

// The noise reduction on the tool's own picture, and how strong it is.
class KXDenoiseSettings {
public:
    const std::vector<KXDenoisePreset> presets = strengthPresets();

    void begin(KXImageProcessor& picture); // adds the layer

    KXWeak<KXLayer> denoiseLayer; // its amount is that of the tool
    std::shared_ptr<KXEffectParameter> denoiseEffectParameter() const; // the strength, or null

    const KXDenoisePreset* strength() const; // null: none
    void applyStrengthPreset(const KXDenoisePreset& preset); // one step, if it is another one
    bool changesPicture() const;
};
