#include "effects/surfaceColors.h"

namespace {

// What happens to the colors of each range.
struct RangeSettings {
    float hue[8] = {}; // degrees
    float saturation[8] = {}, lightness[8] = {}; // -1 to 1

    OKLab appliedTo(OKLab color, OKLab surface) const
    {
        const float chroma = surface.chroma();
        const RangeWeights ranges = rangesOfHue(surface.hue());
        float turn = 0, strength = 1, lift = 0;
        for (int i = 0; i < 8; ++i) {
            turn += ranges.weight[i] * hue[i];
            strength += ranges.weight[i] * saturation[i];
            lift += ranges.weight[i] * lightness[i];
        }
        // Greys have a hue only by chance, so that it must not matter.
        const float colored = chroma * chroma / (chroma * chroma + 0.0006f);
        const float angle = turn * colored * 0.0174532925f;
        const float light = 1 + 0.35f * lift * colored * std::min(1.f, chroma / 0.12f);
        const float along = strength * fastCos(angle), across = strength * fastSin(angle);
        return {color.l * light, along * color.a - across * color.b,
            across * color.a + along * color.b};
    }
};

}

constexpr const char* rangeNames[8]
    = {"Red", "Orange", "Yellow", "Green", "Aqua", "Blue", "Purple", "Magenta"};

VECTORIZED static void changeRanges(const RangeSettings& settings, const Tile& lines, Tile& tile)
{
    forEachPixelWith(tile, lines, [=](Color planes, Color line) {
        const OKLab color{planes.r, planes.g, planes.b};
        const OKLab changed = settings.appliedTo(color, surfaceColor(color, line));
        return Color{changed.l, changed.a, changed.b};
    });
}

static TileWork prepareRanges(const EffectValues& values, const EffectInput& input)
{
    RangeSettings settings;
    for (int i = 0; i < 8; ++i) {
        const std::string range = rangeNames[i];
        settings.hue[i] = 0.3f * values["Hue" + range];
        settings.saturation[i] = values["Saturation" + range] / 100;
        settings.lightness[i] = values["Lightness" + range] / 100;
    }
    return [settings, lines = surfaceLines(input)](const Place& place, Tile& tile) {
        changeRanges(settings, enlarged(lines, place, tile.rect()), tile);
    };
}

static std::vector<QColor> trackFor(const QString& quality, int range)
{
    static const QColor colors[8]
        = {0xc83232, 0xd2822d, 0xc8b432, 0x3c9646, 0x2daaa0, 0x325ac8, 0x7846be, 0xbe3c96};
    if (quality == "Hue")
        return {colors[(range + 7) % 8], colors[range], colors[(range + 1) % 8]};
    if (quality == "Saturation")
        return {greyTrack().back(), colors[range]};
    return {Qt::black, colors[range], Qt::white};
}

static EffectKind colorRanges()
{
    EffectKind effect{.identifier = "VQRLColorRangesEffect",
        .colors = TileColors::Perceptual,
        .prepare = prepareRanges,
        .readsMap = true};
    for (const char* quality : {"Hue", "Saturation", "Lightness"}) {
        ParameterGroupKind tab{quality, {}, QLatin1String("Saturation") == quality};
        for (int i = 0; i < 8; ++i) {
            const QString identifier = QString(quality) + rangeNames[i];
            ParameterKind parameter = balance(identifier.toLatin1());
            parameter.name = rangeNames[i];
            parameter.trackColors = trackFor(quality, i);
            parameter.defaultTrackColor = parameter.trackColors.size() == 3 ? 1 : 0;
            effect.parameters.push_back(parameter);
            tab.parameters << identifier;
        }
        effect.tabGroups.push_back(tab);
    }
    return effect;
}

static const bool registered = registerEffect(colorRanges());
