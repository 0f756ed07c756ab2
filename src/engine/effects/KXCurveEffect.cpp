#include "effects/Effect.h"
#include "effects/KXToneCurve.h"

#include <array>

// The levels of a curve at evenly spaced inputs, with straight lines between them.
using Levels = std::vector<float>;
constexpr int lastLevel = 4096;

static Levels levelsOf(const EffectValues& values, std::string_view channel)
{
    KXToneCurve curve;
    for (const EffectValues::Value& value : values.all())
        if (value.identifier == channel)
            curve = KXToneCurve::curveWithOptionalData(value.data, value.dataType);
    const std::vector<double> levels = curve.tableWithNumberOfElements(lastLevel).elements;
    return {levels.begin(), levels.end()};
}

static inline float levelAt(const float* levels, float value)
{
    const float inside = clamped(value), place = inside * lastLevel;
    const int i = std::min(int(place), lastLevel - 1);
    // Beyond 0 and 1 the curve goes straight on.
    return mix(levels[i], levels[i + 1], place - i) + value - inside;
}

VECTORIZED static void applyLevels(const std::array<Levels, 3>& channels, Tile& tile)
{
    const float *r = channels[0].data(), *g = channels[1].data(), *b = channels[2].data();
    forEachPixel(tile, [=](Color c) {
        return Color{levelAt(r, c.r), levelAt(g, c.g), levelAt(b, c.b)};
    });
}

static TileWork prepareCurves(const EffectValues& values, const EffectInput&)
{
    const Levels all = levelsOf(values, "RGB");
    std::array<Levels, 3> channels{
        levelsOf(values, "R"), levelsOf(values, "G"), levelsOf(values, "B")};
    for (Levels& channel : channels) {
        Levels joined;
        for (const float level : all)
            joined.push_back(levelAt(channel.data(), level));
        channel = joined;
    }
    return [channels](const Place&, Tile& tile) { applyLevels(channels, tile); };
}

static const bool registered = registerEffect({
    .identifier = "VQRLCurveEffect",
    .parameters = {data("RGB", DataType::ToneCurve), data("R", DataType::ToneCurve),
        data("G", DataType::ToneCurve), data("B", DataType::ToneCurve)},
    .prepare = prepareCurves,
});
