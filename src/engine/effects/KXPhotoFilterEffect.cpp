#include "effects/Effect.h"

// Light behind a colored glass, as bright as before it when the kept luminosity is 1.
static Color throughGlass(Color light, Color glass, float keptLuminosity)
{
    const Color tinted = light * glass;
    const float gain = luminosity(light) / std::max(luminosity(tinted), 1e-6f);
    return tinted * mix(1, gain, keptLuminosity);
}

VECTORIZED static void applyPhotoFilter(const EffectValues& values, const Place&, Tile& tile)
{
    const float density = values["Amount"] / 100 * values["Saturation"] / 100;
    const Color glass = linearColorOfHue(values["Hue"], density);
    const float keptLuminosity = values["PreserveLuminosity"] > 0 ? 1 : 0;
    forEachPixel(tile,
        [=](Color value) { return closed(throughGlass(opened(value), glass, keptLuminosity)); });
}

static const bool registered = registerEffect({
    .identifier = "VQRLPhotoFilterEffect",
    .parameters = {slider("Amount"), hue("Hue", 35), slider("Saturation", 70),
        toggle("PreserveLuminosity", 10)},
    .isNeutral
    = [](const EffectValues& values) { return values["Amount"] == 0 || values["Saturation"] == 0; },
    .apply = applyPhotoFilter,
});
