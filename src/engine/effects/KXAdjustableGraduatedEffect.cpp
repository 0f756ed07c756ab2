#include "effects/Band.h"
#include "effects/neutral.h"
#include "light/tone.h"

namespace {

struct Half {
    float stops = 0;
    float contrast = 0, saturation = 0, warmth = 0; // -1 to 1

    Color appliedTo(Color light) const
    {
        // Contrast turns about middle grey.
        const float fromGrey = fastLog2(std::max(luminosity(light), 1e-4f) / 0.18f);
        const Color exposed = relitLight(light, fastExp2(stops + 0.6f * contrast * fromGrey));
        const float warm = fastExp2(0.35f * warmth);
        const Color tinted = relitLight(exposed, Color{warm, 1, 1 / warm});
        return eachChannel(saturated(tinted, 1 + saturation), [](float x) { return clamped(x); });
    }
};

}

static Half mix(const Half& a, const Half& b, float share)
{
    return {mix(a.stops, b.stops, share), mix(a.contrast, b.contrast, share),
        mix(a.saturation, b.saturation, share), mix(a.warmth, b.warmth, share)};
}

static Half halfFrom(const EffectValues& values, const std::string& name)
{
    return {float(0.04 * values[name + "Exposure"]), float(values[name + "Contrast"] / 100),
        float(values[name + "Saturation"] / 100), float(values[name + "Warmth"] / 100)};
}

VECTORIZED static void applyGraduated(const EffectValues& values, const Place& place, Tile& tile)
{
    const Half top = halfFrom(values, "Top"), bottom = halfFrom(values, "Bottom");
    const Place seen = place.seen();
    const Band band(values, seen);
    forEachPlacedPixel(tile, seen, [=](Color light, float x, float y) {
        return mix(bottom, top, band.top(x, y)).appliedTo(light);
    });
}

static EffectKind graduated(const char* identifier)
{
    EffectKind effect{.identifier = identifier, .idForPreset = "VQRLAdjustableGraduatedEffect"};
    std::vector<std::string> settings;
    for (const std::string half : {"Top", "Bottom"}) {
        ParameterGroupKind tab{half.c_str(), {}, half == "Top"};
        for (const char* setting : {"Exposure", "Contrast", "Saturation", "Warmth"}) {
            settings.push_back(half + setting);
            const char* name = settings.back().c_str();
            ParameterKind parameter
                = setting == std::string_view("Exposure") ? exposure(name) : balance(name);
            parameter.name = setting;
            effect.parameters.push_back(parameter);
            tab.parameters << parameter.identifier;
        }
        effect.tabGroups.push_back(tab);
    }
    effect.parameters = Band::withPlaces(effect.parameters);
    effect.isNeutral = whileZero(settings);
    effect.colors = TileColors::Light;
    effect.apply = applyGraduated;
    effect.keepPlace = Band::keepPlace;
    return effect;
}

// The second belongs to layers whose picture was merged or tone-mapped.
static const bool registered = registerEffect(graduated("VQRLAdjustableGraduatedEffect"))
    && registerEffect(graduated("VQRLAdjustableGraduatedEffectHDR"));
