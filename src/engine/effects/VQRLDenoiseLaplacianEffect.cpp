#include "effects/Effect.h"
#include "light/LocalTone.h"

// Blotches that are too coarse for the other noise reduction: differences of a fifth of a stop and
// less fade.
static TileWork prepareCoarseNoise(const EffectValues& values, const EffectInput& input)
{
    const float kept = 1 - 0.9f * float(values["CoarseNoise"] / 100);
    const LocalTone calm{
        .curve = [](float stops) { return stops; },
        .detail = [=](float) { return kept; },
        .width = 0.22f,
    };
    return [gain = calm.gainFor(input.map)](
               const Place& place, Tile& tile) { gain.applyToLight(place, tile); };
}

static const bool registered = registerEffect({
    .identifier = "VQRLDenoiseLaplacianEffect",
    .parameters = {slider("CoarseNoise")},
    .colors = TileColors::Light,
    .prepare = prepareCoarseNoise,
    .readsMap = true,
});
