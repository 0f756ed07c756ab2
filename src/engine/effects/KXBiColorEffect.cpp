#include "effects/Band.h"
#include "light/blending.h"

// Display values. Soft light of middle grey changes nothing, so it stands for a half that is off.
static Color colorOf(const EffectValues& values, const std::string& half)
{
    if (values[half + "ColorEnabled"] == 0)
        return {0.5f, 0.5f, 0.5f};
    const float saturation = values["Saturation" + half] / 100;
    const float brightness = values["Lightness" + half] / 100;
    return encoded(linearColorOfHue(values["Hue" + half], saturation, brightness));
}

VECTORIZED static void fill(Tile& colors, const Place& place, Band band, Color top, Color bottom)
{
    forEachPlacedPixel(
        colors, place, [=](Color, float x, float y) { return mix(bottom, top, band.top(x, y)); });
}

static void applyColors(const EffectValues& values, const Place& place, Tile& tile)
{
    Tile colors(tile.rect());
    const Place seen = place.seen();
    fill(colors, seen, Band(values, seen), colorOf(values, "Top"), colorOf(values, "Bottom"));
    blendOver(tile.planes, colors.planes, nullptr, values["Amount"] / 100, BlendMode::SoftLight);
}

static bool isNeutral(const EffectValues& values)
{
    return values["Amount"] == 0
        || (values["TopColorEnabled"] == 0 && values["BottomColorEnabled"] == 0);
}

static const bool registered = registerEffect({
    .identifier = "VQRLBiColorEffect",
    .parameters = Band::withPlaces({slider("Amount", 50), hue("HueTop", 210),
        slider("SaturationTop", 60), slider("LightnessTop", 50), hue("HueBottom", 40),
        slider("SaturationBottom", 80), slider("LightnessBottom", 80), toggle("TopColorEnabled", 0),
        toggle("BottomColorEnabled", 0), place("Preset", 0, 150, 0)}),
    .isNeutral = isNeutral,
    .apply = applyColors,
    .keepPlace = Band::keepPlace,
});
