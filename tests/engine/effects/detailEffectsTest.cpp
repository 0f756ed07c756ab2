#include "RenderedEffect.h"
#include "testPictures.h"

// What all effects have to keep to that look at the neighbors of a pixel.

struct Case {
    const char* identifier;
    std::map<std::string, RenderedEffect::Setting> settings;
};

static const Case cases[] = {
    {"VQRLDenoiseEffect", {{"Luminance", {100}}, {"Color", {100}}}},
    {"VQRLDetailsEffect", {{"Structure", {100}}, {"MicroStructure", {100}}}},
    {"VQRLDetailsEffect", {{"MicroStructure", {-100}}}},
    {"VQRLDenoiseLaplacianEffect", {{"CoarseNoise", {100}}}},
    {"VQRLSharpenEffect", {{"Amount", {60}}, {"Radius", {30}}}},
};

TEST(detailEffects, LeaveNoSeamsBetweenTiles)
{
    const Tile picture = withNoise(coloredDiscs(500, 300), 0.03);
    for (const auto& [identifier, settings] : cases) {
        RenderedEffect effect(identifier, settings);
        effect.look(picture);
        const Tile whole = effect.picture(picture);
        for (const QRect part : {QRect(0, 0, 251, 300), QRect(251, 0, 249, 149)})
            EXPECT_LT(largestDifference(effect.part(picture, part), whole.inside(part)), 0.004)
                << identifier;
    }
}

TEST(detailEffects, LookTheSameInSmallPreviews)
{
    const Tile picture = withNoise(coloredDiscs(640, 480), 0.03);
    for (const auto& [identifier, settings] : cases)
        for (const double scale : {0.5, 0.25}) {
            RenderedEffect effect(identifier, settings);
            effect.look(picture);
            const Tile small = RenderedEffect::reduced(picture, scale);
            const Tile expected = RenderedEffect::reduced(effect.picture(picture), scale);
            EXPECT_LT(meanDifference(effect.picture(small, scale), expected), 0.005)
                << identifier << " at " << scale;
        }
}
