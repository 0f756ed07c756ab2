#include "RenderedEffect.h"
#include "coloredPicture.h"

#include <gtest/gtest.h>

static const Tile greyPicture = coloredPicture(300, 400, [](float, float) {
    return Color{0.5f, 0.5f, 0.5f};
});

static Tile rendered(RenderedEffect effect, const Tile& picture = greyPicture)
{
    effect.look(picture);
    return effect.picture(picture);
}

TEST(PlacedEffects, FadeWithoutALineAtTheEndsOfABand)
{
    const RenderedEffect effects[] = {
        {"VQRLToolGraduatedNaturalDensityEffect", {{"TopLighting", {-100}}, {"Blend", {50}}}},
        {"VQRLAdjustableGraduatedEffect", {{"TopExposure", {-50}}, {"Blend", {50}}}},
        {"VQRLVignetteEffect", {{"Amount", {100}}}},
    };
    for (size_t i = 0; i < std::size(effects); ++i) {
        const Tile tile = rendered(effects[i]);
        EXPECT_GT(std::abs(tile.row(1, 5)[150] - tile.row(1, 200)[150]), 0.1);
        for (int y = 1; y < 399; ++y) { // a line is where the slope jumps
            const float before = tile.row(1, y)[150] - tile.row(1, y - 1)[150];
            const float after = tile.row(1, y + 1)[150] - tile.row(1, y)[150];
            ASSERT_LT(std::abs(after - before), 0.0006) << "effect " << i << ", row " << y;
        }
    }
}

TEST(PlacedEffects, LieInTheCroppedPicture)
{
    const QRect crop(60, 200, 200, 100);
    const struct {
        const char* what;
        std::map<std::string, RenderedEffect::Setting> settings;
        QPoint dark, bright; // in the whole picture
    } lines[] = {
        {"in the middle of the crop", {}, {160, 248}, {160, 252}},
        {"a quarter from its top", {{"VerticalShift", {25}}}, {160, 223}, {160, 227}},
        {"turned about its middle", {{"Rotation", {90}}}, {162, 250}, {158, 250}},
    };
    for (auto [what, settings, dark, bright] : lines) {
        settings["TopLighting"] = {-100};
        settings["Blend"] = {0};
        RenderedEffect effect("VQRLToolGraduatedNaturalDensityEffect", settings);
        effect.crop = crop;
        const Tile tile = rendered(effect);
        EXPECT_LT(colorAt(tile, dark.x(), dark.y()).g, 0.4) << what;
        EXPECT_NEAR(colorAt(tile, bright.x(), bright.y()).g, 0.5, 1e-3) << what;
    }
}

TEST(PlacedEffects, StayOnThePhotographThatIsCropped)
{
    const Tile photograph = coloredPicture(300, 400, [](float x, float y) {
        const float grey = int(x * 30) % 2 == int(y * 40) % 2 ? 0.7f : 0.3f;
        return Color{grey, grey, grey};
    });
    const std::pair<const char*, std::map<std::string, RenderedEffect::Setting>> effects[] = {
        {"VQRLToolGraduatedNaturalDensityEffect",
            {{"TopLighting", {-100}}, {"Rotation", {20}}, {"HorizontalShift", {10}}}},
        {"VQRLSunLightRaysEffect", {{"Amount", {100}}, {"X", {45}}, {"Y", {60}}}},
        {"VQRLFocusBlurEffect",
            {{"Amount", {100}}, {"Tilt", {0.4}}, {"AspectRatio", {2}}, {"InnerRadius", {0.05}},
                {"RelativeOriginX", {0.1}}}},
    };
    for (const auto& [identifier, settings] : effects)
        for (const int orientation : {1, 6}) {
            RenderedEffect effect(identifier, settings);
            effect.info.orientation = orientation;
            const Tile before = rendered(effect, photograph);
            effect.changeView(photograph, {100, 80, 160, 250}, orientation);
            const Tile after = rendered(effect, photograph);
            EXPECT_LT(cv::norm(before.planes[1], after.planes[1], cv::NORM_INF), 2e-3)
                << identifier << " " << orientation;
        }

    RenderedEffect blur(effects[2].first, effects[2].second);
    const Tile before = rendered(blur, photograph);
    for (const int orientation : {2, 3, 8, 5}) {
        blur.changeView(photograph, {}, orientation);
        const Tile after = rendered(blur, photograph);
        EXPECT_LT(cv::norm(before.planes[1], after.planes[1], cv::NORM_INF), 2e-3)
            << "turned: " << orientation;
    }
}

TEST(PlacedEffects, StayOnThePhotographThatIsMirrored)
{
    const std::pair<const char*, std::map<std::string, RenderedEffect::Setting>> effects[] = {
        {"VQRLAdjustableGraduatedEffect",
            {{"TopExposure", {-50}}, {"Rotation", {20}}, {"HorizontalShift", {10}}}},
        {"VQRLSunLightRaysEffect", {{"Amount", {100}}, {"Rays", {0}}, {"X", {20}}}},
        {"VQRLVignetteEffect", {{"Amount", {100}}, {"Offset X", {-50}}, {"Offset Y", {20}}}},
    };
    for (const auto& [identifier, settings] : effects)
        for (const auto& [orientation, mirrored] : {std::pair{1, 2}, {1, 4}, {8, 7}, {8, 5}}) {
            RenderedEffect effect(identifier, settings);
            effect.info.orientation = orientation;
            const Tile before = rendered(effect);
            effect.changeView(greyPicture, {}, mirrored);
            const Tile after = rendered(effect);
            EXPECT_LT(cv::norm(before.planes[1], after.planes[1], cv::NORM_INF), 2e-3)
                << identifier << " " << orientation;
        }
}

TEST(PlacedEffects, DarkenTheTopThatIsSeen)
{
    const struct {
        int orientation;
        QPoint top; // of the picture as it is seen, in the stored one
    } cases[] = {{1, {150, 20}}, {3, {150, 380}}, {6, {20, 200}}, {7, {280, 200}}, {8, {280, 200}}};
    for (const auto& [orientation, top] : cases) {
        RenderedEffect effect("VQRLToolGraduatedNaturalDensityEffect",
            {{"TopLighting", {-100}}, {"VerticalShift", {25}}, {"Blend", {0}}});
        effect.info.orientation = orientation;
        const Tile tile = rendered(effect);
        EXPECT_LT(colorAt(tile, top.x(), top.y()).g, 0.4) << orientation;
        EXPECT_NEAR(colorAt(tile, 150, 200).g, 0.5, 1e-3) << orientation;
        EXPECT_NEAR(colorAt(tile, 300 - top.x(), 399 - top.y()).g, 0.5, 1e-3) << orientation;
    }
}

// Whatever is placed on the canvas stands in the upper left quarter of the picture as it is seen.
TEST(PlacedEffects, StandWhereTheyAreSeen)
{
    const std::pair<const char*, std::map<std::string, RenderedEffect::Setting>> effects[] = {
        {"VQRLVignetteEffect",
            {{"DarkMode", {0}}, {"Amount", {0}}, {"Inner Light", {100}}, {"Vignette Size", {0}},
                {"Offset X", {-50}}, {"Offset Y", {-50}}}},
        {"VQRLSunLightRaysEffect",
            {{"Amount", {100}}, {"Glow", {100}}, {"Length", {0}}, {"X", {25}}, {"Y", {25}}}},
    };
    const std::pair<int, cv::Point> places[] // of that quarter's middle, in the stored picture
        = {{1, {75, 100}}, {2, {225, 100}}, {3, {225, 300}}, {6, {75, 300}}, {8, {225, 100}}};
    for (const auto& [identifier, settings] : effects) {
        for (const auto& [orientation, place] : places) {
            RenderedEffect effect(identifier, settings);
            effect.info.orientation = orientation;
            cv::Mat light = rendered(effect).planes[1];
            cv::GaussianBlur(light, light, {}, 5);
            cv::Point brightest;
            cv::minMaxLoc(light, nullptr, nullptr, nullptr, &brightest);
            EXPECT_LT(cv::norm(brightest - place), 12)
                << identifier << " " << orientation << ": " << brightest;
        }
    }
}

TEST(PlacedEffects, LayTheVignetteInsideOrOutsideTheCrop)
{
    const auto brightest = [](double cropMode) {
        RenderedEffect effect("VQRLVignetteEffect",
            {{"Amount", {100}}, {"Feather", {100}}, {"CropMode", {cropMode}}});
        effect.crop = QRect(0, 0, 100, 100);
        const Tile tile = rendered(effect);
        cv::Point place;
        cv::minMaxLoc(
            tile.planes[1](cv::Rect(0, 0, 300, 400)) - 0, nullptr, nullptr, nullptr, &place);
        return place;
    };
    EXPECT_LT(cv::norm(brightest(0) - cv::Point(50, 50)), 50);
    EXPECT_LT(cv::norm(brightest(10) - cv::Point(150, 200)), 100);
}

// Rays are counted around the sun; where the count ends and begins again they must meet.
TEST(PlacedEffects, HaveNoSeamInTheRays)
{
    const Tile sky = coloredPicture(400, 400, [](float x, float y) {
        const float light = 0.9f - std::hypot(x - 0.5f, y - 0.5f);
        return Color{light, light, light};
    });
    const Tile rays = rendered(
        {"VQRLSunLightRaysEffect", {{"Amount", {60}}, {"Y", {50}}, {"Rays", {100}}}}, sky);
    const auto step = [&](int x) { return std::abs(rays.row(1, 202)[x] - rays.row(1, 197)[x]); };
    for (int x = 60; x < 160; ++x)
        ASSERT_LT(step(x), 0.02) << x;
}

// Other places may be brighter than the sky around the sun.
TEST(PlacedEffects, LetTheSunShineFromAClearSky)
{
    const Tile sky = coloredPicture(400, 300, [](float, float y) {
        return y > 0.7f ? Color{0.9f, 0.9f, 0.9f} : Color{0.3f, 0.4f, 0.5f};
    });
    const Tile rays = rendered({"VQRLSunLightRaysEffect", {{"Amount", {60}}, {"Y", {30}}}}, sky);
    const float* row = rays.row(0, 90);
    EXPECT_GT(row[200], 0.95);
    for (int x = 200; x < 399; ++x)
        ASSERT_LT(std::abs(row[x + 1] - row[x]), 0.06) << "an edge at " << x;

    const auto [darkest, brightest]
        = std::minmax_element(rays.row(0, 40) + 150, rays.row(0, 40) + 250);
    EXPECT_GT(*brightest - *darkest, 0.1) << "between the rays";
}

TEST(PlacedEffects, KeepTheOvalInFocus)
{
    const Tile stripes = coloredPicture(400, 300, [](float x, float) {
        const float grey = int(x * 100) % 2 ? 0.8f : 0.2f;
        return Color{grey, grey, grey};
    });
    RenderedEffect effect("VQRLFocusBlurEffect",
        {{"Amount", {100}}, {"RelativeOriginX", {0.25}}, {"RelativeOriginY", {0.75}}});
    const Tile blurred = rendered(effect, stripes);
    const auto contrast = [&](int x, int y) {
        double low = 0, high = 0;
        cv::minMaxLoc(blurred.planes[1](cv::Rect(x - 10, y - 3, 20, 6)), &low, &high);
        return high - low;
    };
    EXPECT_NEAR(contrast(100, 75), 0.6, 0.01) << "the origin is counted from the bottom";
    EXPECT_LT(contrast(100, 270), 0.2);
    EXPECT_LT(contrast(350, 75), 0.2);
}
