#include "effects/Effect.h"
#include "light/tone.h"

VECTORIZED static void applyBlackWhite(const EffectValues& values, const Place&, Tile& tile)
{
    const WhitesAndBlacks tone(values["Whites"] / 100, values["Blacks"] / 100);
    forEachPixel(tile, [=](Color value) { return tone(value); });
}

static const bool registered = registerEffect({
    .identifier = "VQRLBlackWhiteEffect",
    .parameters = {balance("Whites"), balance("Blacks")},
    .apply = applyBlackWhite,
});
