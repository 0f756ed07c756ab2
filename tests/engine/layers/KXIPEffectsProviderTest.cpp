#include "layers/KXIPEffectsProvider.h"

#include "layers/filters.h"

#include <gtest/gtest.h>

static const KXIPEffectsProvider& provider()
{
    return *KXIPEffectsProvider::sharedEffectsProvider();
}

TEST(KXIPEffectsProvider, MakesTheTreeOfDodgeAndBurn)
{
    const auto filter = provider().makeAdjustmentLayerWithIdentifier("DodgeBurnAdjustmentLayer");
    ASSERT_EQ(filter->subLayers().size(), 1u);
    const auto group = filter->subLayers()[0];
    EXPECT_FALSE(group->isEnabled()) << "until something is painted";
    EXPECT_EQ(group->parent(), filter);
    ASSERT_EQ(group->subLayers().size(), 2u);
    for (const auto& color : group->subLayers())
        EXPECT_EQ(color->identifier(), "SolidColorAdjustmentLayer");
}

TEST(KXIPEffectsProvider, TakesOnlyTheStepsThatAFilterHas)
{
    const auto group
        = provider().makeAdjustmentLayerWithIdentifier("DodgeBurnGroupAdjustmentSubLayer");
    const auto other = provider().makeAdjustmentLayerWithIdentifier("GlowAdjustmentLayer");
    const auto made = [](const KXLayer::Refs& steps) {
        return provider().makeAdjustmentLayerWithIdentifier("DodgeBurnAdjustmentLayer", steps);
    };
    EXPECT_EQ(made({group})->subLayers(), KXLayer::Refs{group});
    ASSERT_EQ(made({other})->subLayers().size(), 1u) << "a damaged look";
    EXPECT_NE(made({other})->subLayers()[0], other);
    EXPECT_FALSE(provider().makeAdjustmentLayerWithIdentifier("OfALaterVersion"));
}

TEST(KXIPEffectsProvider, FitsFiltersToThePicture)
{
    const struct {
        const char* filter;
        bool isRaw, isToneMapped;
        QString effect;
    } cases[] = {
        {"DevelopToneAdjustmentSubLayer", false, false, "VQRLDevelopCommonEffect"},
        {"DevelopToneAdjustmentSubLayer", true, true, "VQRLRawDevelopCommonEffect"},
        {"HDRBasicAdjustmentLayer", true, false, "VQRLHighlightsEffect"},
        {"HDRBasicAdjustmentLayer", true, true, "VQRLHighlightsEffectHDR"},
    };
    for (const auto& [identifier, isRaw, isToneMapped, effect] : cases) {
        PictureInfo picture;
        picture.isRaw = isRaw;
        picture.isToneMapped = isToneMapped;
        const auto filter
            = std::make_shared<KXLayer>(*filterKind(identifier), KXLayer::Refs(), picture);
        QStringList effects;
        for (const auto& made : filter->effects())
            effects << made->identifier();
        EXPECT_TRUE(effects.contains(effect)) << qPrintable(effects.join(' '));
    }
}
