#include "light/blending.h"

#include "light/Color.h"

#include <gtest/gtest.h>

static std::array<cv::Mat, 3> planes(Color color)
{
    const cv::Size size(19, 2); // no multiple of a vector
    return {cv::Mat(size, CV_32FC1, cv::Scalar(color.r)),
        cv::Mat(size, CV_32FC1, cv::Scalar(color.g)), cv::Mat(size, CV_32FC1, cv::Scalar(color.b))};
}

static Color blended(Color below, Color above, std::string_view mode, float amount = 1)
{
    auto result = planes(below);
    blendOver(result, planes(above), nullptr, amount, blendModeNamed(mode));
    return {result[0].at<float>(1, 18), result[1].at<float>(1, 18), result[2].at<float>(1, 18)};
}

static void expectColor(Color color, Color expected, std::string_view what)
{
    EXPECT_NEAR(color.r, expected.r, 1e-5) << what;
    EXPECT_NEAR(color.g, expected.g, 1e-5) << what;
    EXPECT_NEAR(color.b, expected.b, 1e-5) << what;
}

TEST(blending, MixesByTheFormulaOfEachMode)
{
    const Color below{0.2f, 0.5f, 0.8f}, above{0.6f, 0.4f, 0.1f};
    const struct {
        std::string_view mode;
        Color expected;
    } cases[] = {
        {"Normal", {0.6f, 0.4f, 0.1f}},
        {"Multiply", {0.12f, 0.2f, 0.08f}},
        {"ColorBurn", {0, 0, 0}},
        {"Darken", {0.2f, 0.4f, 0.1f}},
        {"Screen", {0.68f, 0.7f, 0.82f}},
        {"Lighten", {0.6f, 0.5f, 0.8f}},
        {"Overlay", {0.24f, 0.4f, 0.64f}},
        {"SoftLight", {0.2496f, 0.45f, 0.672f}},
        {"HardLight", {0.36f, 0.4f, 0.16f}},
        {"Difference", {0.4f, 0.1f, 0.7f}},
        {"Subtract", {0, 0.1f, 0.7f}},
        {"Hue", {0.6506f, 0.4106f, 0.0506f}},
        {"Color", {0.616f, 0.416f, 0.116f}},
        {"Luminosity", {0.184f, 0.484f, 0.784f}},
        {"of a later version", {0.6f, 0.4f, 0.1f}},
    };
    for (const auto& [mode, expected] : cases)
        expectColor(blended(below, above, mode), expected, mode);
}

TEST(blending, KeepsWhatItMustNotTouch)
{
    const Color grey{0.5f, 0.5f, 0.5f};
    const Color light{0.1f, 0.7f, 3}; // brighter than white
    expectColor(blended(light, grey, "Overlay"), light, "mid grey is neutral");
    expectColor(blended(light, {1, 1, 1}, "Multiply"), light, "white is neutral");
    expectColor(blended({1, 1, 1}, {0, 0, 0}, "ColorBurn"), {1, 1, 1}, "white can't burn");
    expectColor(blended(grey, grey, "Hue"), grey, "grey has no hue to give");
}

TEST(blending, LeavesColorsWithinTheirRange)
{
    const Color yellow{1, 1, 0}, blue{0, 0, 1};
    for (const std::string_view mode : {"Hue", "Color", "Luminosity"})
        for (const Color result : {blended(yellow, blue, mode), blended(blue, yellow, mode)}) {
            EXPECT_GE(smallest(result), -1e-6) << mode;
            EXPECT_LE(largest(result), 1 + 1e-6) << mode;
        }
}

TEST(blending, PaintsLightInTheColorOfThePlace)
{
    const std::pair<const char*, Color> places[] = {{"skin", {0.75f, 0.55f, 0.45f}},
        {"nearly white", {0.97f, 0.9f, 0.85f}}, {"in shadow", {0.16f, 0.1f, 0.08f}}};
    const auto hue = [](const auto& planes) {
        const auto value = [&](int channel) { return planes[channel].template at<float>(1, 18); };
        return toOKLab(decoded(Color{value(0), value(1), value(2)})).hue();
    };
    for (const auto& [what, color] : places)
        for (const float grey : {0.f, 0.25f, 0.45f, 0.55f, 0.75f, 1.f}) {
            const auto below = planes(color);
            auto relit = planes(color);
            blendOver(relit, planes({grey, grey, grey}), nullptr, 1, BlendMode::PaintedLight);
            EXPECT_NEAR(hue(relit), hue(below), 4) << what << " " << grey;
            for (int channel = 0; channel < 3; ++channel) {
                const float before = below[channel].at<float>(0, 0);
                const float after = relit[channel].at<float>(0, 0);
                EXPECT_TRUE(grey > 0.5f ? after > before && after < 0.999f
                                        : after < before && after > 0.1f * before)
                    << what << " " << grey << ": " << before << " to " << after;
            }
        }
}

TEST(blending, FollowsAmountAndCoverage)
{
    auto below = planes({0, 0, 0});
    cv::Mat coverage(below[0].size(), CV_32FC1, cv::Scalar(0));
    coverage.at<float>(1, 3) = 0.5f;
    blendOver(below, planes({1, 1, 1}), &coverage, 0.5f, BlendMode::Screen);
    EXPECT_FLOAT_EQ(below[0].at<float>(1, 3), 0.25f);
    EXPECT_FLOAT_EQ(below[0].at<float>(1, 4), 0);
}
