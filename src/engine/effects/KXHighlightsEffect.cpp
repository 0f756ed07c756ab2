#include "effects/Effect.h"
#include "light/LocalTone.h"

static TileWork prepareHighlights(const EffectValues& values, const EffectInput& input)
{
    const LocalTone tone = LocalTone::highlightsAndShadows(
        values["Highlights"] / 100, values["Shadows"] / 100, values["ToneCompression"] / 100);
    return [gain = tone.gainFor(input.map)](
               const Place& place, Tile& tile) { gain.applyToLight(place, tile); };
}

static EffectKind highlights(const char* identifier)
{
    ParameterKind compression = slider("ToneCompression");
    compression.name = "Compression";
    return {
        .identifier = identifier,
        .idForPreset = "VQRLHighlightsEffect",
        .parameters
        = {clipping(BlackPixels, compression), clipping(WhitePixels, balance("Highlights")),
            clipping(BlackPixels, balance("Shadows"))},
        .colors = TileColors::Light,
        .prepare = prepareHighlights,
        .readsMap = true,
    };
}

// The second belongs to layers whose picture was merged or tone-mapped.
static const bool registered = registerEffect(highlights("VQRLHighlightsEffect"))
    && registerEffect(highlights("VQRLHighlightsEffectHDR"));
