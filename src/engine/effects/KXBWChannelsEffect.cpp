#include "effects/surfaceColors.h"
#include "light/tone.h"

namespace {

// How bright each color becomes.
struct Filter {
    float stops[8] = {}; // by range of hue

    float greyOf(Color light, Color line) const
    {
        const OKLab color = surfaceColor(toOKLab(light), line);
        const RangeWeights ranges = rangesOfHue(color.hue());
        float gain = 0;
        for (int i = 0; i < 8; ++i)
            gain += ranges.weight[i] * stops[i];
        const LightChange change(fastExp2(gain * std::min(1.f, color.chroma() / 0.11f)));
        return change(std::max(luminosity(light), 0.f));
    }
};

}

VECTORIZED static void applyFilter(
    const Filter& filter, float contrast, const Tile& lines, Tile& tile)
{
    withContrast(contrast, [&](auto tone) {
        forEachPixelWith(tile, lines, [=](Color value, Color line) {
            const float grey = tone(encoded(filter.greyOf(decoded(value), line)));
            return Color{grey, grey, grey};
        });
    });
}

static TileWork prepareBlackAndWhite(const EffectValues& values, const EffectInput& input)
{
    const char* ranges[8]
        = {"Red", "Orange", "Yellow", "Green", "Aqua", "Blue", "Purple", "Magenta"};
    Filter filter;
    for (int i = 0; i < 8; ++i)
        filter.stops[i] = 2 * values[ranges[i]] / 100;
    return [filter, contrast = float(values["Contrast"] / 100), lines = surfaceLines(input)](
               const Place& place, Tile& tile) {
        applyFilter(filter, contrast, enlarged(lines, place, tile.rect()), tile);
    };
}

static const bool registered = registerEffect({
    .identifier = "VQRLBWChannelsEffect",
    .parameters = {balance("Red"), balance("Orange"), balance("Yellow"), balance("Magenta"),
        balance("Green"), balance("Aqua"), balance("Blue"), balance("Purple"), balance("Contrast")},
    .tabGroups = {{"Warm", {"Red", "Orange", "Yellow", "Magenta"}, true},
        {"Cool", {"Green", "Aqua", "Blue", "Purple"}}, {"Tone", {"Contrast"}}},
    // The first are the defaults, by which the strip of presets marks it after a reset.
    .presets = {{"Neutral", {0, 0, 0, 0, 0, 0, 0, 0, 0}},
        {"Red Filter", {45, 35, 20, 30, -10, -60, -90, -20, 15}},
        {"Orange Filter", {30, 30, 25, 15, 0, -45, -65, -15, 10}},
        {"Yellow Filter", {15, 20, 25, 0, 10, -25, -45, -20, 5}},
        {"Green Filter", {-25, 0, 20, -35, 45, 20, -25, -35, 0}},
        {"Blue Filter", {-50, -45, -35, 0, 0, 35, 60, 30, 0}}},
    .isNeutral = [](const EffectValues&) { return false; }, // there is no color left at any setting
    .prepare = prepareBlackAndWhite,
    .readsMap = true,
});
