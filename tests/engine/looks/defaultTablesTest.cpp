#include "../effects/RenderedEffect.h"
#include "../effects/testPictures.h"
#include "resources/KXBundle.h"

#include <QDir>

#include <gtest/gtest.h>

static Tile rendered(const Tile& picture, const char* identifier,
    const std::map<std::string, RenderedEffect::Setting>& settings)
{
    RenderedEffect effect(identifier, settings);
    effect.look(picture);
    return effect.picture(picture);
}

// This look asks for nothing but the color of a pixel.
TEST(DefaultTables, DoWhatTheirLooksDo)
{
    const QDir folder(appBundle().pathForResource("DefaultLUTs"));
    EXPECT_EQ(folder.entryList(QDir::Files),
        QStringList({"Blue Hour.cube", "Cross Process.cube", "Faded.cube", "Golden Hour.cube",
            "Teal and Orange.cube", "Warm Film.cube"}));
    Tile picture = coloredDiscs(60, 40);
    forEachPixel(picture, [](Color sRGB) { return encoded(workingFromSRGB * decoded(sRGB)); });
    const Tile look
        = rendered(rendered(picture, "VQRLToneEffect", {{"Contrast", {12}}}), "VQRLCurveEffect",
            {{"R", {0, QVariantList{0.5, 0.028, 0., 0.963, 1.}}},
                {"B", {0, QVariantList{0.5, 0., 0.12, 1., 0.86}}}});
    const Tile mapped = rendered(picture, "VQRLLUTMappingEffect",
        {{"Texture", {0, {}, folder.filePath("Cross Process.cube")}}});
    EXPECT_GT(largestDifference(picture, look), 0.05);
    EXPECT_LT(largestDifference(mapped, look), 0.005);
}
