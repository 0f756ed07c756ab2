#include "effects/Effect.h"
#include "effects/neutral.h"

namespace {

// What is added to display values, by how bright they are.
struct Tints {
    Color shadows, midtones, highlights;
    float keptLuminosity = 0; // 1: colors stay as bright as they are

    Color appliedTo(Color value) const
    {
        const float before = std::max(luminosity(decoded(value)), 0.f);
        const float dark = 1 - smoothstep(0.2f, 0.55f, encoded(before));
        const float bright = smoothstep(0.45f, 0.8f, encoded(before));
        const Color tint = dark * shadows + (1 - dark - bright) * midtones + bright * highlights;
        const Color light = decoded(
            eachChannel(value + tint, [](float channel) { return std::max(channel, 0.f); }));
        const float gain = before / std::max(luminosity(light), 1e-6f);
        return encoded(light * mix(1, gain, keptLuminosity));
    }
};

}

constexpr const char *ranges[] = {"Midtones", "Shadows", "Highlights"},
                     *channels[] = {"Red", "Green", "Blue"},
                     *names[] = {"Cyan–Red", "Magenta–Green", "Yellow–Blue"};

static Color tintFrom(const EffectValues& values, const std::string& range)
{
    const auto channel
        = [&](const char* name) -> float { return 0.12f * values[range + name] / 100; };
    return {channel("Red"), channel("Green"), channel("Blue")};
}

VECTORIZED static void applyTints(const Tints& tints, Tile& tile)
{
    forEachPixel(tile, [=](Color value) { return tints.appliedTo(value); });
}

static void applyColorBalance(const EffectValues& values, const Place&, Tile& tile)
{
    applyTints({tintFrom(values, "Shadows"), tintFrom(values, "Midtones"),
                   tintFrom(values, "Highlights"), values["PreserveLuminosity"] > 0 ? 1.f : 0.f},
        tile);
}

static EffectKind colorBalance()
{
    EffectKind effect{.identifier = "VQRLColorBalanceEffect"};
    std::vector<std::string> tints;
    for (const char* range : ranges) {
        ParameterGroupKind group{range, {}};
        for (int i = 0; i < 3; ++i) {
            tints.push_back(std::string(range) + channels[i]);
            ParameterKind parameter = balance(tints.back().c_str());
            parameter.name = names[i];
            group.parameters << parameter.identifier;
            effect.parameters.push_back(parameter);
        }
        effect.popupMenuGroups.push_back(group);
    }
    effect.groupsPopupMenuName = "Range";
    effect.parameters.push_back(toggle("PreserveLuminosity", 10));
    effect.parameters.push_back(place("SelectedGroup", 0, 2, 0));
    effect.isNeutral = whileZero(tints);
    effect.apply = applyColorBalance;
    return effect;
}

static const bool registered = registerEffect(colorBalance());
