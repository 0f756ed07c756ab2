#include "pictures/ScreenColors.h"

#include "measuredProfile.h"

#include <gtest/gtest.h>

// A screen of wide colors whose channels have curves of their own.
static QByteArray screenWithGammas(std::array<double, 3> gammas)
{
    const cmsCIExyY white{0.3127, 0.3290, 1};
    const cmsCIExyYTRIPLE primaries{{0.68, 0.31, 1}, {0.24, 0.70, 1}, {0.15, 0.06, 1}};
    std::array<CurveHandle, 3> curves;
    for (int channel = 0; channel < 3; ++channel)
        curves[channel].reset(cmsBuildGamma(nullptr, gammas[channel]));
    cmsToneCurve* const plain[3] = {curves[0].get(), curves[1].get(), curves[2].get()};
    return dataOfProfile(ProfileHandle(cmsCreateRGBProfile(&white, &primaries, plain)).get());
}

// Colors of that saturation, as a screen of Adobe RGB can show them.
static Tile tileOfSaturation(float saturation)
{
    Tile tile(QRect(0, 0, 21 * 21, 21));
    for (int y = 0; y < 21; ++y)
        for (int x = 0; x < 21 * 21; ++x) {
            const Color color{float(x % 21) / 20, float(x / 21) / 20, float(y) / 20};
            const float grey = (color.r + color.g + color.b) / 3;
            tile.row(0, y)[x] = mix(grey, color.r, saturation);
            tile.row(1, y)[x] = mix(grey, color.g, saturation);
            tile.row(2, y)[x] = mix(grey, color.b, saturation);
        }
    ColorProfile::withCode(2)->toWorking(tile);
    return tile;
}

static Tile tileOfGreys()
{
    Tile tile(QRect(0, 0, 4000, 1));
    for (int x = 0; x < 4000; ++x)
        for (int channel = 0; channel < 3; ++channel)
            tile.row(channel, 0)[x] = float(x) / 3999;
    return tile;
}

static void convertByLittleCMS(Tile& tile, const QByteArray& icc)
{
    const QByteArray working = ColorProfile::working()->icc();
    const ProfileHandle from(cmsOpenProfileFromMem(working.data(), working.size()));
    const ProfileHandle to(cmsOpenProfileFromMem(icc.data(), icc.size()));
    const TransformHandle transform(
        cmsCreateTransform(from.get(), TYPE_RGB_FLT, to.get(), TYPE_RGB_FLT,
            INTENT_RELATIVE_COLORIMETRIC, cmsFLAGS_BLACKPOINTCOMPENSATION | cmsFLAGS_NOOPTIMIZE));
    for (int y = 0; y < tile.height(); ++y)
        for (int x = 0; x < tile.width(); ++x) {
            float color[3] = {tile.row(0, y)[x], tile.row(1, y)[x], tile.row(2, y)[x]};
            cmsDoTransform(transform.get(), color, color, 1);
            for (int channel = 0; channel < 3; ++channel)
                tile.row(channel, y)[x] = clamped(color[channel]);
        }
}

// In steps of a screen with 8 bits.
struct Difference {
    double largest = 0, shareAboveOne = 0;
};

static Difference difference(const Tile& a, const Tile& b)
{
    Difference result;
    for (int channel = 0; channel < 3; ++channel) {
        const cv::Mat steps = 255 * cv::abs(a.planes[channel] - b.planes[channel]);
        result.largest = std::max(result.largest, cv::norm(steps, cv::NORM_INF));
        result.shareAboveOne += cv::countNonZero(steps > 1) / double(3 * steps.total());
    }
    return result;
}

TEST(ScreenColors, AreThoseOfLittleCMS)
{
    const struct {
        const char* what;
        QByteArray icc;
        float saturation;
        Difference allowed;
    } cases[] = {
        {"Display P3", ColorProfile::withCode(4)->icc(), 1, {0.1, 0}},
        {"Adobe RGB", ColorProfile::withCode(2)->icc(), 1, {0.9, 0}},
        {"a curve for each channel", screenWithGammas({2.1, 2.2, 2.4}), 1, {0.9, 0}},
        {"a measured screen, strong colors", measuredProfile(true), 0.8f, {8, 0.05}},
        {"a measured screen, usual colors", measuredProfile(true), 0.4f, {4, 0.002}},
    };
    for (const auto& [what, icc, saturation, allowed] : cases) {
        const auto screen = ScreenColors::fromICC(icc);
        ASSERT_TRUE(screen) << what;
        for (const Tile& colors : {tileOfSaturation(saturation), tileOfGreys()}) {
            Tile shown = colors.clone(), expected = colors.clone();
            screen->fromWorking(shown);
            convertByLittleCMS(expected, icc);
            const auto [largest, shareAboveOne] = difference(shown, expected);
            const bool isGrey = colors.height() == 1;
            EXPECT_LT(largest, isGrey ? 0.9 : allowed.largest) << what << (isGrey ? ", grey" : "");
            EXPECT_LE(shareAboveOne, isGrey ? 0 : allowed.shareAboveOne) << what;
        }
    }
}

TEST(ScreenColors, KeepGreysNeutralAndRising)
{
    for (const QByteArray& icc :
        {screenWithGammas({2.2, 2.2, 2.2}), ColorProfile::withCode(4)->icc()}) {
        Tile greys = tileOfGreys();
        ScreenColors::fromICC(icc)->fromWorking(greys);
        for (int x = 0; x < greys.width(); ++x) {
            ASSERT_NEAR(greys.row(0, 0)[x], greys.row(1, 0)[x], 1e-4) << x;
            ASSERT_NEAR(greys.row(0, 0)[x], greys.row(2, 0)[x], 1e-4) << x;
            ASSERT_TRUE(x == 0 || greys.row(0, 0)[x] > greys.row(0, 0)[x - 1]) << x;
        }
    }
}

TEST(ScreenColors, TakeWhatIsNoNumber)
{
    for (const QByteArray& icc : {screenWithGammas({2.1, 2.2, 2.4}), measuredProfile(true)}) {
        Tile tile(QRect(0, 0, 40, 1));
        tile.planes[0] = std::numeric_limits<float>::quiet_NaN();
        tile.planes[1] = std::numeric_limits<float>::infinity();
        tile.planes[2] = 0;
        ScreenColors::fromICC(icc)->fromWorking(tile);
        for (const cv::Mat& plane : tile.planes)
            EXPECT_TRUE(cv::checkRange(plane, true, nullptr, 0, 1.001));
    }
}

TEST(ScreenColors, AreThoseOfSRGBWithoutAUsefulProfile)
{
    const CurveHandle curve(cmsBuildGamma(nullptr, 2.2));
    const QByteArray p3 = ColorProfile::withCode(4)->icc();
    const std::pair<const char*, QByteArray> cases[] = {
        {"none", {}},
        {"sRGB", ColorProfile::sRGB()->icc()},
        {"cut off", p3.first(p3.size() / 2)},
        {"noise", QByteArray(4000, 'x')},
        {"grey",
            dataOfProfile(ProfileHandle(cmsCreateGrayProfile(cmsD50_xyY(), curve.get())).get())},
        {"one way only", measuredProfile(false)},
    };
    for (const auto& [what, icc] : cases)
        EXPECT_FALSE(ScreenColors::fromICC(icc)) << what;
}
