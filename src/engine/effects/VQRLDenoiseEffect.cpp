#include "effects/Denoise.h"
#include "effects/Effect.h"

static DenoiseStrength strengthOf(const EffectValues& values)
{
    return {.luminance = float(values["Luminance"]), .color = float(values["Color"])};
}

static TileWork prepareDenoise(const EffectValues& values, const EffectInput& input)
{
    return [strength = strengthOf(values),
               noise = measuredNoise(input.fullSizeSamples(), blotchesOfPhones)](
               const Place& place, Tile& tile) { denoise(tile, noise, strength, place.scale); };
}

static const bool registered = registerEffect({
    .identifier = "VQRLDenoiseEffect",
    .parameters = {slider("Luminance"), slider("Color")},
    .reach = [](const EffectValues& values,
                 const Place& place) { return reachOfDenoise(strengthOf(values), place.scale); },
    .prepare = prepareDenoise,
    .readsMap = true,
});
