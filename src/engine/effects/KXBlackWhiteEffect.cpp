#include "effects/Effect.h"
#include "effects/tones.h"

static void applyBlackWhite(const EffectValues& values, const Place&, Tile& tile)
{
    changeWhitesAndBlacks(tile, values["Whites"] / 100, values["Blacks"] / 100);
}

static const bool registered = registerEffect({
    .identifier = "VQRLBlackWhiteEffect",
    .parameters
    = {clipping(WhitePixels, balance("Whites")), clipping(BlackPixels, balance("Blacks"))},
    .apply = applyBlackWhite,
});
