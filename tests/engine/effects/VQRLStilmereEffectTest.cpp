#include "RenderedEffect.h"
#include "testPictures.h"

static Tile denoisedByPreset(const Tile& picture, double strength, const QVariant& preset = {})
{
    RenderedEffect reduction("VQRLStilmereEffect", {{"DullParameter", {strength, preset}}});
    reduction.look(picture);
    return reduction.picture(picture);
}

TEST(VQRLStilmereEffect, FollowsThePresetOfTheTool)
{
    const Tile picture = withNoise(coloredDiscs(), 0.05);
    const QVariantList medium{45, 65, 4}, strong{65, 85, 4};
    EXPECT_EQ(
        largestDifference(denoisedByPreset(picture, 20), denoisedByPreset(picture, 20, medium)), 0);
    EXPECT_EQ(
        largestDifference(denoisedByPreset(picture, 20, strong), denoisedByPreset(picture, 30)), 0);
    EXPECT_GT(
        largestDifference(denoisedByPreset(picture, 20), denoisedByPreset(picture, 30)), 0.01);
}

TEST(VQRLStilmereEffect, LeavesThePictureWithoutAUsablePreset)
{
    const Tile picture = withNoise(coloredDiscs(), 0.05);
    for (const QVariant& preset : {QVariant("strong"), QVariant(QVariantList{1}),
             QVariant(QVariantList{"a", QVariantMap(), -7})})
        EXPECT_LT(largestDifference(denoisedByPreset(picture, 20, preset), picture), 1e-5);
    EXPECT_TRUE(RenderedEffect("VQRLStilmereEffect", {}).isNeutral());
}
