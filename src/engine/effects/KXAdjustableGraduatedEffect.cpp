#include "effects/Band.h"
#include "effects/neutral.h"
#include "light/tone.h"

namespace {

struct Half {
    float stops = 0;
    float contrast = 0, saturation = 0, warmth = 0; // -1 to 1

    Color appliedTo(Color value) const
    {
        const Color exposed = eachChannel(relitLight(decoded(value), fastExp2(stops)),
            [](float x) { return shoulderInverted(x); });
        const float warm = fastExp2(0.35f * warmth);
        const Color tinted = exposed * Color{warm, 1, 1 / warm};
        // Contrast turns about middle grey.
        const float before = std::max(luminosity(tinted), 1e-6f);
        const float gain = fastExp2(0.6f * contrast * fastLog2(before / 0.18f));
        const Color result = saturated(tinted * gain, 1 + saturation);
        return closed(eachChannel(result, [](float x) { return std::max(x, 0.f); }));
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
    const Band band(values, place);
    forEachPlacedPixel(tile, place, [=](Color value, float x, float y) {
        return mix(bottom, top, band.top(x, y)).appliedTo(value);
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
    effect.apply = applyGraduated;
    return effect;
}

// The second belongs to layers whose picture was merged or tone-mapped.
static const bool registered = registerEffect(graduated("VQRLAdjustableGraduatedEffect"))
    && registerEffect(graduated("VQRLAdjustableGraduatedEffectHDR"));
