#include "effects/Band.h"
#include "effects/neutral.h"
#include "light/tone.h"

VECTORIZED static void applyLighting(const EffectValues& values, const Place& place, Tile& tile)
{
    const float top = 0.02f * values["TopLighting"], bottom = 0.02f * values["BottomLighting"];
    const Place seen = place.seen();
    const Band band(values, seen);
    forEachPlacedPixel(tile, seen, [=](Color light, float x, float y) {
        return relitLight(light, fastExp2(mix(bottom, top, band.top(x, y))));
    });
}

static ParameterKind lighting(const char* identifier)
{
    ParameterKind parameter = exposure(identifier);
    parameter.numberMultiplier = 0.02;
    return parameter;
}

static const bool registered = registerEffect({
    .identifier = "VQRLToolGraduatedNaturalDensityEffect",
    .parameters = Band::withPlaces({lighting("TopLighting"), lighting("BottomLighting")}),
    .isNeutral = whileZero({"TopLighting", "BottomLighting"}),
    .colors = TileColors::Light,
    .apply = applyLighting,
    .keepPlace = Band::keepPlace,
});
