#include "RenderedEffect.h"
#include "coloredPicture.h"
#include "effects/Luma.h"
#include "light/whiteBalance.h"

#include <gtest/gtest.h>

static Color rendered(RenderedEffect effect, Color value)
{
    const Tile picture = coloredPicture(8, 8, [=](float, float) { return value; });
    effect.look(picture);
    return colorAt(effect.picture(picture), 3, 4);
}

static float colorfulness(Color value) { return largest(value) - smallest(value); }

TEST(ColorEffects, KeepGreyGrey)
{
    const RenderedEffect effects[] = {
        {"VQRLColorEffect", {{"Saturation", {100}}, {"Vibrance", {100}}}},
        {"VQRLColorRangesEffect",
            {{"HueRed", {100}}, {"SaturationRed", {100}}, {"SaturationBlue", {100}}}},
        {"VQRLBWChannelsEffect", {{"Red", {100}}, {"Contrast", {50}}}},
        {"VQRLVignetteEffect", {{"Amount", {100}}}},
        {"VQRLHazeEffect", {{"Amount", {100}}}},
    };
    for (size_t i = 0; i < std::size(effects); ++i)
        for (const float grey : {0.f, 0.02f, 0.3f, 0.7f, 1.f})
            EXPECT_LT(colorfulness(rendered(effects[i], {grey, grey, grey})), 0.002)
                << "effect " << i << ", grey " << grey;
}

TEST(ColorEffects, MakeAPickedColorGrey)
{
    const Color picks[] = {{0.62f, 0.5f, 0.4f}, {0.4f, 0.45f, 0.55f}, {0.5f, 0.56f, 0.5f}};
    for (const Color& pick : picks) {
        const auto white = whitePointOf(opened(pick));
        ASSERT_TRUE(white);
        const double tint = percentsTint(white->tint, true);
        const RenderedEffect slider("VQRLWhiteBalanceEffect",
            {{"Temperature", {kelvinOfSlider(white->temperature, true)}}, {"Tint", {tint}}});
        EXPECT_LT(colorfulness(rendered(slider, pick)), 0.005);
    }
}

// Taken at 4000 kelvin and developed so; then the wall turns out to have been lit by a warmer lamp.
TEST(ColorEffects, BalanceCameraFilesFromTheirOwnLight)
{
    const WhitePoint asShot{4000, 15}, lamp{3000, -10};
    const Color wall = balanceOf(asShot) * (balanceOf(lamp).inverted() * Color{2, 2, 2});
    PictureInfo info;
    info.isRaw = info.isSceneLight = true;
    const EffectValues values({{"Temperature", lamp.temperature, asShot.temperature},
        {"Tint", percentsTint(lamp.tint, true), percentsTint(asShot.tint, true)}});
    Tile picture = coloredPicture(8, 8, [=](float, float) { return wall; });
    const EffectInput input{info, {}, {}, {}};
    effectKind("VQRLRawWhiteBalanceEffect")->prepareForScene(values, input)({}, picture);
    const Color balanced = colorAt(picture, 3, 4);
    EXPECT_NEAR(smallest(balanced), 2, 0.01) << "light beyond white is kept";
    EXPECT_NEAR(largest(balanced), 2, 0.01);
}

TEST(ColorEffects, LeaveWhiteWhatIsBurntOutInACameraFile)
{
    PictureInfo info;
    info.isRaw = info.isSceneLight = true;
    info.burntOutLight = 2;
    for (const double temperature : {3000., 9000.}) {
        const EffectValues values({{"Temperature", temperature, 5500}, {"Tint", 0, 0}});
        const TileWork work
            = effectKind("VQRLRawWhiteBalanceEffect")->prepareForScene(values, {info, {}, {}, {}});
        // White light, brighter to the right until the sensor is full.
        Tile picture = coloredPicture(200, 1, [](float x, float) {
            const float light = std::min(2.2f * x, 2.f);
            return Color{light, light, light};
        });
        work({}, picture);
        const auto tint = [&](int x) {
            const Color light = colorAt(picture, x, 0);
            return (largest(light) - smallest(light)) / luminosity(light);
        };
        EXPECT_GT(tint(60), 0.3) << temperature;
        EXPECT_LT(tint(195), 0.001) << temperature;
        for (int x = 61; x < 200; ++x) {
            EXPECT_NEAR(tint(x), tint(x - 1), 0.05) << "a rim at " << x;
            EXPECT_GE(
                luminosity(colorAt(picture, x, 0)), luminosity(colorAt(picture, x - 1, 0)) - 1e-4f);
        }
    }
}

TEST(ColorEffects, SpareSkinFromVibrance)
{
    const RenderedEffect vibrance("VQRLColorEffect", {{"Vibrance", {100}}});
    const Color sky = encoded(linearColorOfHue(205, 0.35f, 0.8f));
    const float skyGain = colorfulness(rendered(vibrance, sky)) / colorfulness(sky);
    for (const float hue : {10, 16, 22}) { // of ruddy, fair and brown skin
        const Color skin = encoded(linearColorOfHue(hue, 0.35f, 0.8f));
        const float skinGain = colorfulness(rendered(vibrance, skin)) / colorfulness(skin);
        EXPECT_GT(skinGain, 1.1) << hue;
        EXPECT_GT(skyGain, skinGain + 0.2) << hue;
    }
}

TEST(ColorEffects, KeepBrightnessWhereAsked)
{
    const Color value{0.5f, 0.45f, 0.6f};
    const struct {
        const char* effect;
        std::map<std::string, RenderedEffect::Setting> settings;
    } cases[] = {
        {"VQRLPhotoFilterEffect", {{"Amount", {100}}, {"Hue", {40}}}},
        {"VQRLColorBalanceEffect", {{"MidtonesGreen", {100}}}},
    };
    for (auto [effect, settings] : cases) {
        EXPECT_NEAR(brightness(rendered({effect, settings}, value)), brightness(value), 0.01)
            << effect;
        settings["PreserveLuminosity"] = {0};
        EXPECT_GT(
            std::abs(brightness(rendered({effect, settings}, value)) - brightness(value)), 0.02)
            << effect;
    }
}

static double spreadOfBrightness(const Tile& tile)
{
    const cv::Mat luma = lumaOf(tile);
    cv::Scalar mean, deviation;
    cv::meanStdDev(luma, mean, deviation);
    return deviation[0];
}

// Skin as a JPEG keeps it: squares of 16 pixels, each with a hue of its own, and a blue shirt.
TEST(ColorEffects, TreatASurfaceAsOneAndKeepItsEdge)
{
    const Color skin{0.72f, 0.58f, 0.5f}, shirt{0.25f, 0.35f, 0.6f};
    const Tile picture = coloredPicture(320, 320, [&](float x, float y) {
        const bool isRed = (int(x * 20) + int(y * 20)) % 2;
        const Color tint{0.005f, -0.006f, 0.005f};
        return x >= 0.5f ? shirt : isRed ? skin + tint : skin - tint;
    });
    const struct {
        const char *effect, *parameter;
    } cases[] = {{"VQRLColorRangesEffect", "LightnessOrange"}, {"VQRLBWChannelsEffect", "Orange"}};
    for (const auto& [name, parameter] : cases) {
        RenderedEffect effect(name, {{parameter, {-100}}});
        effect.look(picture);
        const Tile out = effect.picture(picture);
        EXPECT_LT(spreadOfBrightness(out.inside({20, 20, 100, 280})), 0.006) << name;
        for (const auto& [plain, x] : {std::pair{skin, 158}, std::pair{shirt, 161}})
            EXPECT_NEAR(cv::mean(lumaOf(out.inside({x, 0, 1, 320})))[0],
                split(rendered(effect, plain)).y, 0.005)
                << name << " at " << x;
    }
}
