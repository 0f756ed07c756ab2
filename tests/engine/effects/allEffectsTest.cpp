#include "RenderedEffect.h"
#include "coloredPicture.h"
#include "layers/filters.h"

#include <gtest/gtest.h>

static std::vector<const EffectKind*> allEffects()
{
    // The forms that some pictures get in place of the usual effects; those of the filters follow.
    QStringList identifiers{"VQRLHighlightsEffectHDR", "VQRLAdjustableGraduatedEffectHDR",
        "VQRLRawWhiteBalanceEffect", "VQRLRawDevelopCommonEffect"};
    for (const FilterKind& filter : filterKinds())
        identifiers << filter.effects;
    std::vector<const EffectKind*> kinds;
    for (const QString& identifier : identifiers)
        if (const EffectKind* kind = effectKind(identifier))
            kinds.push_back(kind);
    return kinds;
}

TEST(AllEffects, LeaveThePictureAloneAtTheirDefaults)
{
    for (const EffectKind* kind : allEffects()) {
        const bool removesColors = kind->identifier == "VQRLBWChannelsEffect";
        EXPECT_EQ(RenderedEffect(kind->identifier.toLatin1(), {}).isNeutral(), !removesColors)
            << kind->identifier.toStdString();
    }
}

TEST(AllEffects, NameEachParameterOnceAndPlaceOnlyWhatExists)
{
    for (const EffectKind* kind : allEffects()) {
        QStringList parameters, placed;
        for (const ParameterKind& parameter : kind->parameters) {
            EXPECT_FALSE(parameters.contains(parameter.identifier))
                << kind->identifier.toStdString() << parameter.identifier.toStdString();
            EXPECT_LT(parameter.minValue, parameter.maxValue) << parameter.identifier.toStdString();
            parameters << parameter.identifier;
        }
        for (const auto* groups : {&kind->groups, &kind->tabGroups, &kind->popupMenuGroups})
            for (const ParameterGroupKind& group : *groups)
                placed << group.parameters;
        for (const QString& identifier : placed)
            EXPECT_TRUE(parameters.contains(identifier))
                << kind->identifier.toStdString() << identifier.toStdString();
        for (const PresetKind& preset : kind->presets)
            EXPECT_TRUE(preset.values.empty() || preset.values.size() == size_t(parameters.size()))
                << kind->identifier.toStdString() << preset.name.toStdString();
    }
}

namespace {

struct StrongEffect {
    const char* effect;
    std::map<std::string, RenderedEffect::Setting> settings;
};

}

// Each at full strength, also where it works in another way.
static const std::vector<StrongEffect> strongEffects{
    {"VQRLWhiteBalanceEffect", {{"Temperature", {100}}, {"Tint", {-100}}}},
    {"VQRLColorEffect", {{"Saturation", {100}}, {"Vibrance", {100}}}},
    {"VQRLColorRangesEffect",
        {{"HueBlue", {100}}, {"SaturationGreen", {100}}, {"LightnessOrange", {-100}}}},
    {"VQRLBWChannelsEffect", {{"Red", {100}}, {"Blue", {-100}}, {"Contrast", {100}}}},
    {"VQRLColorBalanceEffect", {{"ShadowsBlue", {100}}, {"HighlightsRed", {100}}}},
    {"VQRLSplitToningEffect", {{"HighlightsSaturation", {100}}, {"ShadowsSaturation", {100}}}},
    {"VQRLPhotoFilterEffect", {{"Amount", {100}}, {"Saturation", {100}}}},
    {"VQRLSolidColorEffect", {{"R", {1}}, {"A", {0.5}}}},
    {"VQRLAdjustableGraduatedEffect",
        {{"TopExposure", {-100}}, {"TopContrast", {100}}, {"BottomWarmth", {100}},
            {"BottomSaturation", {100}}, {"Rotation", {20}}}},
    {"VQRLToolGraduatedNaturalDensityEffect", {{"TopLighting", {-100}}, {"BottomLighting", {100}}}},
    {"VQRLBiColorEffect",
        {{"Amount", {100}}, {"TopColorEnabled", {10}}, {"BottomColorEnabled", {10}}}},
    {"VQRLVignetteEffect", {{"Amount", {100}}, {"Inner Light", {100}}}},
    {"VQRLGrainEffect", {{"Amount", {100}}}},
    {"VQRLGrainEffect", {{"Amount", {100}}, {"Size", {100}}, {"GrainType", {10}}}},
    {"VQRLSunLightRaysEffect", {{"Amount", {100}}, {"X", {30}}}},
    {"VQRLGlowEffect", {{"Amount", {100}}, {"Radius", {0}}}},
    {"VQRLGlowEffect", {{"Amount", {100}}, {"Radius", {100}}}},
    {"VQRLHazeEffect", {{"Amount", {100}}}},
    {"VQRLHazeEffect", {{"Amount", {-100}}}},
    {"VQRLFocusBlurEffect", {{"Amount", {10}}}},
    {"VQRLFocusBlurEffect", {{"Amount", {100}}, {"Inverted", {10}}}},
    {"VQRLDenoiseLaplacianEffect", {{"CoarseNoise", {100}}}},
    {"VQRLDetailsEffect", {{"Structure", {100}}, {"MicroStructure", {100}}}},
    {"VQRLDetailsEffect", {{"Structure", {-100}}, {"MicroStructure", {-100}}}},
    {"VQRLSharpenEffect", {{"Amount", {60}}, {"Radius", {30}}}},
};

static std::string named(const StrongEffect& strong)
{
    std::string text = strong.effect;
    for (const auto& [name, setting] : strong.settings)
        text += " " + name + " " + std::to_string(int(setting.value));
    return text;
}

// Hills under a bright sky, with texture and colored stripes.
static Tile landscape()
{
    return coloredPicture(1280, 320, [](float x, float y) {
        const bool isSky = y < 0.5f + 0.1f * std::sin(x * 12);
        const Color sky{0.5f + 0.4f * y, 0.6f + 0.3f * y, 0.9f};
        const Color stripe = encoded(linearColorOfHue(std::floor(x * 12) * 30, 0.6f, 0.5f));
        const float texture = 1 + 0.15f * std::sin(x * 700) * std::cos(y * 160);
        return isSky ? sky : stripe * texture;
    });
}

TEST(AllEffects, ShowInAPreviewWhatTheFinishedPictureWillBe)
{
    const Tile full = landscape(), small = RenderedEffect::reduced(full, 0.25);
    for (const StrongEffect& strong : strongEffects) {
        RenderedEffect effect(strong.effect, strong.settings);
        effect.look(full);
        const Tile finished = effect.picture(full);
        EXPECT_GT(meanDifference(finished, full), 0.002) << named(strong) << " does nothing";
        EXPECT_LT(
            meanDifference(effect.picture(small, 0.25), RenderedEffect::reduced(finished, 0.25)),
            0.005)
            << named(strong);
    }
}

TEST(AllEffects, LeaveNoSeamsBetweenTiles)
{
    const Tile full = landscape();
    const QRect part(437, 91, 150, 170);
    for (const StrongEffect& strong : strongEffects) {
        RenderedEffect effect(strong.effect, strong.settings);
        effect.look(full);
        EXPECT_LT(meanDifference(effect.part(full, part), effect.picture(full).inside(part)), 1e-5)
            << named(strong);
    }
}
