#include "pictures/ColorProfile.h"
#include "measuredProfile.h"
#include "pictures/lcms.h"

#include <gtest/gtest.h>

static Tile tileOfColors(float low = 0, float high = 1)
{
    Tile tile(QRect(0, 0, 17 * 17, 17));
    for (int y = 0; y < 17; ++y)
        for (int x = 0; x < 17 * 17; ++x) {
            tile.row(0, y)[x] = low + (high - low) * float(x % 17) / 16;
            tile.row(1, y)[x] = low + (high - low) * float(x / 17) / 16;
            tile.row(2, y)[x] = low + (high - low) * float(y) / 16;
        }
    return tile;
}

static double largestDifference(const Tile& a, const Tile& b)
{
    double largest = 0; // below 0, where no working color is, everybody continues in his own way
    for (int channel = 0; channel < 3; ++channel)
        largest = std::max(largest,
            cv::norm(cv::Mat(cv::max(a.planes[channel], 0)), cv::Mat(cv::max(b.planes[channel], 0)),
                cv::NORM_INF));
    return largest;
}

// What LittleCMS makes of the colors with nothing but the profile's data.
static Tile convertedByLittleCMS(const Tile& tile, const QByteArray& icc)
{
    const auto open
        = [](const QByteArray& data) { return cmsOpenProfileFromMem(data.data(), data.size()); };
    const ProfileHandle from(open(icc)), to(open(ColorProfile::working()->icc()));
    const bool isGrey = cmsGetColorSpace(from.get()) == cmsSigGrayData;
    const TransformHandle transform(
        cmsCreateTransform(from.get(), isGrey ? TYPE_GRAY_FLT : TYPE_RGB_FLT, to.get(),
            TYPE_RGB_FLT, INTENT_RELATIVE_COLORIMETRIC, cmsFLAGS_NOOPTIMIZE));
    Tile result = tile.clone();
    for (int y = 0; y < tile.height(); ++y)
        for (int x = 0; x < tile.width(); ++x) {
            float color[3] = {tile.row(0, y)[x], tile.row(1, y)[x], tile.row(2, y)[x]};
            cmsDoTransform(transform.get(), color, color, 1);
            for (int channel = 0; channel < 3; ++channel)
                result.row(channel, y)[x] = color[channel];
        }
    return result;
}

static QByteArray profileWithCurves(std::array<double, 3> gammas, double bend)
{
    const cmsCIExyY white{0.3127, 0.3290, 1};
    const cmsCIExyYTRIPLE primaries{{0.67, 0.32, 1}, {0.21, 0.71, 1}, {0.15, 0.06, 1}};
    std::array<CurveHandle, 3> curves;
    for (int channel = 0; channel < 3; ++channel) {
        std::array<float, 1024> table;
        for (int i = 0; i < 1024; ++i)
            table[i] = (1 - bend) * std::pow(i / 1023., gammas[channel]) + bend * i / 1023.;
        curves[channel].reset(cmsBuildTabulatedToneCurveFloat(nullptr, 1024, table.data()));
    }
    cmsToneCurve* const plain[3] = {curves[0].get(), curves[1].get(), curves[2].get()};
    return dataOfProfile(ProfileHandle(cmsCreateRGBProfile(&white, &primaries, plain)).get());
}

static QByteArray greyProfile()
{
    const CurveHandle curve(cmsBuildGamma(nullptr, 1.9));
    return dataOfProfile(ProfileHandle(cmsCreateGrayProfile(cmsD50_xyY(), curve.get())).get());
}

TEST(ColorProfile, ConvertsBothWaysLikeLittleCMS)
{
    const struct {
        const char* what;
        QByteArray icc;
        double likeness, roundTrip;
        float low = 0, high = 1; // values of the colors
    } cases[] = {
        {"sRGB", ColorProfile::sRGB()->icc(), 2e-4, 1e-4},
        {"Adobe RGB", ColorProfile::withCode(2)->icc(), 2e-4, 1e-4},
        {"ProPhoto RGB", ColorProfile::withCode(3)->icc(), 3e-4, 1e-4},
        {"Display P3", ColorProfile::withCode(4)->icc(), 2e-4, 1e-4},
        {"a gamma as table", profileWithCurves({2.2, 2.2, 2.2}, 0), 1e-3, 1e-4},
        {"curves of a display", profileWithCurves({2.2, 2.3, 2.1}, 0.1), 2e-4, 1e-4},
        {"a measured device", measuredProfile(true), 2e-3, 1e-2, 0.3f, 0.7f},
    };
    for (const auto& [what, icc, likeness, roundTrip, low, high] : cases) {
        const auto profile = ColorProfile::fromICC(icc);
        ASSERT_TRUE(profile) << what;
        const Tile colors = tileOfColors(low, high);
        Tile tile = colors.clone();
        profile->toWorking(tile);
        EXPECT_LT(largestDifference(tile, convertedByLittleCMS(colors, icc)), likeness) << what;
        profile->fromWorking(tile);
        EXPECT_LT(largestDifference(tile, colors), roundTrip) << what;
    }
}

TEST(ColorProfile, KeepsGreyNeutralAndWhiteWhite)
{
    for (const QByteArray& icc :
        {ColorProfile::sRGB()->icc(), ColorProfile::withCode(3)->icc(), greyProfile()}) {
        Tile tile(QRect(0, 0, 2, 1));
        for (int channel = 0; channel < 3; ++channel) {
            tile.row(channel, 0)[0] = 0.5;
            tile.row(channel, 0)[1] = 1;
        }
        ColorProfile::fromICC(icc)->toWorking(tile);
        for (int channel = 0; channel < 3; ++channel) {
            EXPECT_NEAR(tile.row(channel, 0)[0], tile.row(1, 0)[0], 2e-5);
            EXPECT_NEAR(tile.row(channel, 0)[1], 1, 1e-4);
        }
    }
}

TEST(ColorProfile, KnowsCommonSpacesInForeignProfiles)
{
    EXPECT_EQ(ColorProfile::fromICC(dataOfProfile(ProfileHandle(cmsCreate_sRGBProfile()).get())),
        ColorProfile::sRGB());
    EXPECT_EQ(ColorProfile::fromICC(ColorProfile::withCode(2)->icc()), ColorProfile::withCode(2));
    EXPECT_NE(
        ColorProfile::fromICC(profileWithCurves({2.2, 2.2, 2.2}, 0)), ColorProfile::withCode(2));
}

TEST(ColorProfile, RefusesWhatIsNoProfileOfColors)
{
    const QByteArray icc = ColorProfile::sRGB()->icc();
    EXPECT_FALSE(ColorProfile::fromICC({}));
    EXPECT_FALSE(ColorProfile::fromICC("no profile"));
    EXPECT_FALSE(ColorProfile::fromICC(icc.left(200)));
    EXPECT_FALSE(
        ColorProfile::fromICC(dataOfProfile(ProfileHandle(cmsCreateLab4Profile(nullptr)).get())));
    EXPECT_FALSE(ColorProfile::fromICC(measuredProfile(false)));
    for (int position = 128; position < icc.size(); position += 7) {
        QByteArray damaged = icc;
        damaged[position] = char(damaged[position] ^ 0xff);
        if (const auto profile = ColorProfile::fromICC(damaged)) {
            Tile tile = tileOfColors().inside(QRect(0, 0, 17 * 17, 1));
            profile->toWorking(tile);
            EXPECT_TRUE(cv::checkRange(tile.planes[0])) << position;
        }
    }
}

TEST(ColorProfile, TakesWhatIsNoNumber)
{
    const auto profile = ColorProfile::fromICC(profileWithCurves({1.8, 2.2, 2.6}, 0.1));
    Tile tile(QRect(0, 0, 40, 1));
    for (cv::Mat& plane : tile.planes)
        plane = std::numeric_limits<float>::quiet_NaN();
    profile->toWorking(tile);
    EXPECT_NEAR(tile.row(0, 0)[7], 0, 1e-6);
}
