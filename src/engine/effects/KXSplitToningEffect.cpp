#include "effects/Effect.h"

namespace {

// Shares of a color as directions in the plane of chroma.
struct Tone {
    float a = 0, b = 0;
    float strength = 0; // 0 to 1

    Tone(float hue, float saturation)
        : strength(saturation)
    {
        const OKLab color = toOKLab(linearColorOfHue(hue, 1));
        a = color.a / color.chroma();
        b = color.b / color.chroma();
    }
};

struct SplitToning {
    Tone highlights, shadows;
    float balance = 0; // -1 to 1: more shadows or more highlights

    OKLab appliedTo(OKLab color) const
    {
        const float l = clamped(color.l);
        const float share = smoothstep(0.15f - 0.35f * balance, 0.95f - 0.35f * balance, l);
        const float bright = share * highlights.strength, dark = (1 - share) * shadows.strength;
        const float rest = 1 - 0.35f * std::min(1.f, bright + dark);
        const float chroma = 0.14f * std::sqrt(4 * l * (1 - l)); // black and white stay pure
        return {color.l, color.a * rest + chroma * (bright * highlights.a + dark * shadows.a),
            color.b * rest + chroma * (bright * highlights.b + dark * shadows.b)};
    }
};

}

VECTORIZED static void applySplitToning(const EffectValues& values, const Place&, Tile& tile)
{
    const float amount = values["Amount"] / 100;
    const SplitToning toning{
        Tone(values["HighlightsHue"], amount * values["HighlightsSaturation"] / 100),
        Tone(values["ShadowsHue"], amount * values["ShadowsSaturation"] / 100),
        float(values["Balance"] / 100)};
    forEachOKLab(tile, [=](OKLab color) { return toning.appliedTo(color); });
}

static ParameterKind balanceSlider()
{
    ParameterKind parameter = balance("Balance");
    parameter.trackColors = greyTrack();
    return parameter;
}

static const bool registered = registerEffect({
    .identifier = "VQRLSplitToningEffect",
    .parameters = {slider("Amount", 100), hue("HighlightsHue", 42), slider("HighlightsSaturation"),
        hue("ShadowsHue", 230), slider("ShadowsSaturation"), balanceSlider()},
    .isNeutral =
        [](const EffectValues& values) {
            return values["Amount"] == 0
                || (values["HighlightsSaturation"] == 0 && values["ShadowsSaturation"] == 0);
        },
    .colors = TileColors::Perceptual,
    .apply = applySplitToning,
});
