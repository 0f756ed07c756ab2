#include "effects/Effect.h"
#include "light/tone.h"

VECTORIZED static void applyExposure(float factor, Tile& tile)
{
    forEachPixel(tile, [=](Color value) { return relit(value, factor); });
}

VECTORIZED static void applyContrast(Contrast contrast, Tile& tile)
{
    forEachPixel(tile, [=](Color value) { return contrast(value); });
}

static void applyTone(const EffectValues& values, const Place&, Tile& tile)
{
    if (const float exposure = values["Exposure"]; exposure != 0)
        applyExposure(std::exp2(0.04f * exposure), tile);
    if (const float contrast = values["Contrast"]; contrast != 0)
        applyContrast(Contrast(contrast / 100), tile);
}

static const bool registered = registerEffect({
    .identifier = "VQRLToneEffect",
    .parameters = {exposure("Exposure"), balance("Contrast")},
    .apply = applyTone,
});
