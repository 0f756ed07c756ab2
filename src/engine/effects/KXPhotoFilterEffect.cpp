#include "effects/Effect.h"
#include "light/tone.h"

// Light behind a colored glass, as bright as before it when the kept luminosity is 1.
static Color throughGlass(Color light, Color glass, float keptLuminosity)
{
    const auto kept = [](Color color) { return std::max(luminosity(color), 1e-6f); };
    const float gain = kept(light) / kept(light * glass);
    return relitLight(light, glass * mix(1, gain, keptLuminosity));
}

VECTORIZED static void applyPhotoFilter(const EffectValues& values, const Place&, Tile& tile)
{
    const float density = values["Amount"] / 100 * values["Saturation"] / 100;
    const Color glass = linearColorOfHue(values["Hue"], density);
    const float keptLuminosity = values["PreserveLuminosity"] > 0 ? 1 : 0;
    forEachPixel(tile, [=](Color light) { return throughGlass(light, glass, keptLuminosity); });
}

static const bool registered = registerEffect({
    .identifier = "VQRLPhotoFilterEffect",
    .parameters = {slider("Amount"), hue("Hue", 35), slider("Saturation", 70),
        toggle("PreserveLuminosity", 10)},
    .isNeutral
    = [](const EffectValues& values) { return values["Amount"] == 0 || values["Saturation"] == 0; },
    .colors = TileColors::Light,
    .apply = applyPhotoFilter,
});
