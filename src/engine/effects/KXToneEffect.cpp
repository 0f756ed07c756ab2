#include "effects/Effect.h"
#include "effects/tones.h"

static void applyTone(const EffectValues& values, const Place&, Tile& tile)
{
    changeExposure(tile, values["Exposure"] * 0.04);
    changeContrast(tile, values["Contrast"] / 100);
}

static const bool registered = registerEffect({
    .identifier = "VQRLToneEffect",
    .parameters = {exposure("Exposure"), balance("Contrast")},
    .apply = applyTone,
});
