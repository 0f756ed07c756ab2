#include "RenderedEffect.h"
#include "coloredPicture.h"

#include <gtest/gtest.h>

#include <QImage>
#include <QTemporaryDir>

static const Tile greyPicture = coloredPicture(100, 100, [](float, float) {
    return Color{0.3f, 0.3f, 0.3f};
});

// Dark, and twice as wide as high. Its upper half is white in the first quarter and greyPicture in
// the second.
static QImage dust()
{
    QImage image(200, 100, QImage::Format_RGB888);
    image.fill(Qt::black);
    for (int y = 0; y < 50; ++y)
        for (int x = 0; x < 100; ++x)
            image.setPixelColor(x, y, x < 50 ? Qt::white : QColor(128, 128, 128));
    return image;
}

TEST(KXTextureOverlayEffect, LaysThePictureOverThePhotograph)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("dust.png");
    ASSERT_TRUE(dust().save(file));
    const struct {
        const char* what;
        std::map<std::string, RenderedEffect::Setting> settings;
        int orientation;
        float topLeft, topRight, bottomLeft, bottomRight;
    } cases[] = {
        // Only its middle half is seen.
        {"covers", {}, 1, 0.65f, 0.3f, 0.3f, 0.3f},
        {"is stretched", {{"KeepAspectRatio", {0}}}, 1, 1, 0.3f, 0.3f, 0.3f},
        {"is mirrored", {{"FlipH", {10}}}, 1, 0.3f, 0.65f, 0.3f, 0.3f},
        {"is upside down", {{"FlipV", {10}}}, 1, 0.3f, 0.3f, 0.65f, 0.3f},
        {"is upright where the photograph is", {}, 6, 0.3f, 0.3f, 0.65f, 0.3f},
    };
    for (auto [what, settings, orientation, topLeft, topRight, bottomLeft, bottomRight] : cases) {
        settings["Texture"] = {0, {}, file};
        settings["Amount"] = {100};
        RenderedEffect effect("VQRLTextureOverlayEffect", settings);
        effect.info.orientation = orientation;
        effect.look(greyPicture);
        const Tile tile = effect.picture(greyPicture);
        EXPECT_NEAR(colorAt(tile, 15, 15).g, topLeft, 0.01) << what;
        EXPECT_NEAR(colorAt(tile, 85, 15).g, topRight, 0.01) << what;
        EXPECT_NEAR(colorAt(tile, 15, 85).g, bottomLeft, 0.01) << what;
        EXPECT_NEAR(colorAt(tile, 85, 85).g, bottomRight, 0.01) << what;
    }
}

TEST(KXTextureOverlayEffect, LeavesThePhotographAloneWithoutAPicture)
{
    const QTemporaryDir folder;
    QFile damaged(folder.filePath("damaged.png"));
    ASSERT_TRUE(damaged.open(QFile::WriteOnly));
    damaged.write("\x89PNG\r\n\x1a\n and no more");
    damaged.close();
    for (const QString& file : {damaged.fileName(), folder.filePath("missing.jpg")}) {
        RenderedEffect effect("VQRLTextureOverlayEffect", {{"Texture", {0, {}, file}}});
        effect.look(greyPicture);
        EXPECT_EQ(meanDifference(effect.picture(greyPicture), greyPicture), 0);
    }
}
