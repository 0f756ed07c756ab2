#include "RenderedEffect.h"

#include <gtest/gtest.h>

using Settings = std::map<std::string, RenderedEffect::Setting>;

struct ToneCase {
    const char* effect;
    Settings settings;
};

static const std::vector<ToneCase> allTones{
    {"VQRLToneEffect", {{"Exposure", {100}}}},
    {"VQRLToneEffect", {{"Exposure", {-100}}}},
    {"VQRLToneEffect", {{"Contrast", {100}}}},
    {"VQRLToneEffect", {{"Contrast", {-100}}}},
    {"VQRLHighlightsEffect", {{"ToneCompression", {100}}}},
    {"VQRLHighlightsEffect", {{"Highlights", {100}}}},
    {"VQRLHighlightsEffect", {{"Highlights", {-100}}}},
    {"VQRLHighlightsEffect", {{"Shadows", {100}}}},
    {"VQRLHighlightsEffect", {{"Shadows", {-100}}}},
    {"VQRLHighlightsEffectHDR", {{"Highlights", {-100}}, {"Shadows", {100}}}},
    {"VQRLHighlightsEffectHDR",
        {{"ToneCompression", {100}}, {"Highlights", {-100}}, {"Shadows", {100}}}},
    {"VQRLHighlightsEffectHDR",
        {{"ToneCompression", {100}}, {"Highlights", {100}}, {"Shadows", {-100}}}},
    {"VQRLBlackWhiteEffect", {{"Whites", {100}}, {"Blacks", {-100}}}},
    {"VQRLBlackWhiteEffect", {{"Whites", {-100}}, {"Blacks", {100}}}},
};

static std::string named(const ToneCase& tone)
{
    std::string text = tone.effect;
    for (const auto& [name, setting] : tone.settings)
        text += " " + name + " " + std::to_string(int(setting.value));
    return text;
}

template <class F> static Tile grey(int width, int height, F value)
{
    Tile tile(QRect(0, 0, width, height));
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            for (int channel = 0; channel < 3; ++channel)
                tile.row(channel, y)[x] = value(x, y);
    return tile;
}

static Tile toned(const ToneCase& tone, const Tile& picture)
{
    RenderedEffect effect(tone.effect, tone.settings);
    effect.look(picture);
    return effect.picture(picture);
}

TEST(ToneEffects, KeepBrighterPlacesBrighter)
{
    const Tile ramp = grey(512, 64, [](int x, int) { return x / 511.f; });
    for (const ToneCase& tone : allTones) {
        const Tile out = toned(tone, ramp);
        for (int x = 1; x < 512; ++x)
            EXPECT_GE(out.row(1, 32)[x], out.row(1, 32)[x - 1] - 1e-4)
                << named(tone) << " at " << x;
        EXPECT_GE(out.row(1, 32)[0], 0) << named(tone);
        EXPECT_LE(out.row(1, 32)[511], 1) << named(tone);
    }
}

TEST(ToneEffects, KeepWhiteWhiteWhenItGetsDarker)
{
    const Tile white = grey(8, 8, [](int, int) { return 1.f; });
    EXPECT_GT(toned({"VQRLToneEffect", {{"Exposure", {-50}}}}, white).row(0, 4)[4], 0.9);
}

TEST(ToneEffects, DarkenWhitesWithoutAGreyFilm)
{
    const struct {
        const char* what;
        float value, least, most; // what it loses
    } cases[] = {{"middle grey", 0.45f, 0, 0.01f}, {"wall in the sun", 0.78f, 0.06f, 0.1f},
        {"cloud", 0.9f, 0.08f, 0.12f}, {"burnt out", 1, 0.01f, 0.05f}};
    for (const auto& [what, value, least, most] : cases) {
        const Tile patch = grey(8, 8, [v = value](int, int) { return v; });
        const Tile out = toned({"VQRLBlackWhiteEffect", {{"Whites", {-100}}}}, patch);
        EXPECT_GE(value - out.row(1, 4)[4], least) << what;
        EXPECT_LE(value - out.row(1, 4)[4], most) << what;
    }
}

TEST(ToneEffects, KeepTheHueOfBrightColorsThatGetDarker)
{
    const struct {
        const char* what;
        Color color;
    } cases[] = {{"sky beside the sun", {1, 0.94, 0.8}}, {"sunflower", {1, 0.85, 0.2}},
        {"hazy sky", {0.88, 0.95, 1}}, {"skin in the light", {0.98, 0.83, 0.76}}};
    for (const auto& [what, color] : cases) {
        Tile picture(QRect(0, 0, 1, 1));
        for (int channel = 0; channel < 3; ++channel)
            picture.planes[channel] = channel == 0 ? color.r : channel == 1 ? color.g : color.b;
        for (const double exposure : {-1., -25., -50.}) {
            const Tile out = toned({"VQRLToneEffect", {{"Exposure", {exposure}}}}, picture);
            const Color darker{out.row(0, 0)[0], out.row(1, 0)[0], out.row(2, 0)[0]};
            EXPECT_NEAR(toOKLab(decoded(darker)).hue(), toOKLab(decoded(color)).hue(), 6)
                << what << " at " << exposure;
            EXPECT_LT(brightness(darker), brightness(color)) << what << " at " << exposure;
        }
    }
}

TEST(ToneEffects, KeepTheColorOfBrightSkinWithMoreContrast)
{
    const Color skin = encoded(workingFromSRGB * decoded(Color{0.91f, 0.69f, 0.53f}));
    Tile picture(QRect(0, 0, 1, 1));
    for (int channel = 0; channel < 3; ++channel)
        picture.planes[channel] = channel == 0 ? skin.r : channel == 1 ? skin.g : skin.b;
    const Tile out = toned({"VQRLToneEffect", {{"Contrast", {40}}}}, picture);
    const Color light = decoded(Color{out.row(0, 0)[0], out.row(1, 0)[0], out.row(2, 0)[0]});
    EXPECT_NEAR(toOKLab(light).hue(), toOKLab(decoded(skin)).hue(), 3);
    EXPECT_LT(largest(sRGBFromWorking * light), 1);
}

// Mean stops of some columns.
static float stopsAt(const Tile& tile, int x)
{
    float sum = 0;
    for (int i = 0; i < 4; ++i)
        sum += stops(
            opened({tile.row(0, 32)[x + i], tile.row(1, 32)[x + i], tile.row(2, 32)[x + i]}));
    return sum / 4;
}

TEST(ToneEffects, LeaveNoRimsAlongEdges)
{
    const struct {
        float dark, bright, tolerance;
    } edges[] = {{-4, 0, 0.2}, {-7, -1, 0.2}, {-8, 0, 0.2}, {-2, -1, 0.35}, {-5, -4, 0.35}};
    for (const auto& [dark, bright, tolerance] : edges) {
        const Tile edge = grey(384, 64, [&, d = dark, b = bright](int x, int) {
            return closed(Color{1, 1, 1} * std::exp2(x < 192 ? d : b)).r;
        });
        for (const ToneCase& tone : allTones) {
            const Tile out = toned(tone, edge);
            for (const int x : {40, 100, 150, 180, 187}) {
                EXPECT_NEAR(stopsAt(out, x), stopsAt(out, 8), tolerance)
                    << named(tone) << ", " << dark << " to " << bright << " at " << x;
                EXPECT_NEAR(stopsAt(out, 380 - x), stopsAt(out, 372), tolerance)
                    << named(tone) << ", " << dark << " to " << bright << " at " << 380 - x;
            }
        }
    }
}

TEST(ToneEffects, LookAlikeInAnySize)
{
    // Patches and texture at full size, four times the preview.
    const Tile full = grey(1280, 64, [](int x, int y) {
        return 0.1f + 0.2f * ((x / 170 + y / 60) % 4)
            + 0.05f * std::sin(x * 0.9f) * std::cos(y * 0.4f);
    });
    const Tile preview = RenderedEffect::reduced(full, 0.25);
    for (const ToneCase& tone : allTones) {
        RenderedEffect effect(tone.effect, tone.settings);
        effect.look(full);
        const Tile exported = RenderedEffect::reduced(effect.picture(full), 0.25);
        const Tile shown = effect.picture(preview, 0.25);
        const double difference
            = cv::norm(exported.planes[1], shown.planes[1], cv::NORM_L1) / shown.planes[1].total();
        EXPECT_LT(difference, 0.005) << named(tone);
    }
}
