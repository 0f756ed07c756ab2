#include "RenderedEffect.h"
#include "testPictures.h"

static constexpr int side = 480;
static const cv::Rect wall(60, 60, 360, 120), skin(60, 300, 360, 120);

// A blue wall above skin, both uneven.
static Tile portrait()
{
    Tile picture(QRect(0, 0, side, side));
    const double wallColor[] = {0.35, 0.45, 0.6}, skinColor[] = {0.8, 0.62, 0.52};
    for (int channel = 0; channel < 3; ++channel) {
        picture.planes[channel] = wallColor[channel];
        picture.planes[channel].rowRange(side / 2, side) = skinColor[channel];
    }
    cv::Mat uneven(side, side, CV_32FC1);
    cv::RNG random(3);
    random.fill(uneven, cv::RNG::NORMAL, 0, 0.08);
    cv::GaussianBlur(uneven, uneven, {}, 1);
    for (cv::Mat& plane : picture.planes)
        plane += uneven;
    return picture;
}

static double spread(const cv::Mat& plane)
{
    cv::Scalar mean, deviation;
    cv::meanStdDev(plane, mean, deviation);
    return deviation[0];
}

TEST(VQRLSkinSoftenerEffect, SmoothsSkinAndPickedColors)
{
    const QVariantMap onWall{{"X", 240}, {"Y", 360}}, onSkin{{"X", 240}, {"Y", 120}}; // y up
    const struct {
        const char* what;
        QVariant colors;
        bool isWallSmooth, isSkinSmooth;
    } cases[] = {
        {"skin alone", {}, false, true},
        {"another color too", QVariantList{"included_color", onWall}, true, true},
        {"not this one", QVariantList{"excluded_color", onSkin}, false, false},
        {"nothing outside of the picture",
            QVariantList{"excluded_color", QVariantMap{{"X", 1e300}, {"Y", "?"}}, "included_color"},
            false, true},
    };
    const Tile picture = portrait();
    for (const auto& [what, colors, isWallSmooth, isSkinSmooth] : cases) {
        RenderedEffect softener(
            "VQRLSkinSoftenerEffect", {{"Amount", {100}}, {"Additional colors", {0, colors}}});
        softener.look(picture);
        const Tile result = softener.picture(picture);
        const auto lost = [&](cv::Rect area) {
            const cv::Mat before = picture.planes[1](area), after = result.planes[1](area);
            return spread(before - after) / spread(before);
        };
        EXPECT_NEAR(lost(wall), isWallSmooth ? 0.78 : 0, 0.05) << what;
        EXPECT_NEAR(lost(skin), isSkinSmooth ? 0.78 : 0, 0.05) << what;
    }
}

TEST(VQRLSkinSoftenerEffect, KeepsEyes)
{
    Tile picture = portrait();
    for (cv::Mat& plane : picture.planes)
        cv::circle(plane, {240, 360}, 8, 0.15, -1);
    RenderedEffect softener("VQRLSkinSoftenerEffect", {{"Amount", {100}}});
    softener.look(picture);
    const Tile result = softener.picture(picture);
    EXPECT_LT(result.row(1, 360)[240], 0.2);
    EXPECT_LT(result.row(1, 360)[245], 0.25);
    EXPECT_GT(result.row(1, 360)[251], 0.5);
}
