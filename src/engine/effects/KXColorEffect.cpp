#include "effects/Colorfulness.h"
#include "effects/Effect.h"

VECTORIZED static void applyColor(const EffectValues& values, const Place&, Tile& tile)
{
    const Colorfulness colorfulness(values["Saturation"] / 100, values["Vibrance"] / 100);
    forEachOKLab(tile, colorfulness);
}

static const bool registered = registerEffect({
    .identifier = "VQRLColorEffect",
    .parameters = {balance("Saturation"), balance("Vibrance")},
    .colors = TileColors::Perceptual,
    .apply = applyColor,
});
