#include "light/whiteBalance.h"

#include <gtest/gtest.h>

TEST(whiteBalance, FindsTheLightThatItRemoves)
{
    const WhitePoint cases[] = {{2850, 0}, {3450, 21}, {5200, -12}, {6500, 0}, {12000, 60}};
    for (const WhitePoint& white : cases) {
        const Color grey{0.4f, 0.4f, 0.4f};
        const Color lit = balanceOf(white).inverted() * grey;
        const auto found = whitePointOf(lit);
        ASSERT_TRUE(found);
        EXPECT_NEAR(found->temperature, white.temperature, white.temperature * 0.001);
        EXPECT_NEAR(found->tint, white.tint, 0.1);
    }
}

TEST(whiteBalance, MovesColorsAsTheSlidersSay)
{
    const Color grey{0.4f, 0.4f, 0.4f};
    const Color warm = balanceOf({10000, 0}) * grey, magenta = balanceOf({6500, 50}) * grey;
    EXPECT_GT(warm.r, warm.b);
    EXPECT_LT(magenta.g, std::min(magenta.r, magenta.b));
    EXPECT_NEAR(luminosity(warm), 0.4, 0.02) << "stays as bright";
}

TEST(whiteBalance, FindsNoLampInDarkOrColoredThings)
{
    EXPECT_FALSE(whitePointOf({0.001f, 0.001f, 0.001f}));
    EXPECT_FALSE(whitePointOf({0, 0.5f, 0})) << "a green leaf";
    EXPECT_FALSE(whitePointOf({0, 0, 0}));
}

TEST(whiteBalance, KeepsTheScaleOfTheSlider)
{
    const struct {
        double slider, kelvin;
    } cases[]
        = {{-100, 2000}, {-67.30, 2850}, {-13.02, 5500}, {0, 6500}, {50, 12610.48}, {100, 25000}};
    for (const auto& [slider, kelvin] : cases) {
        EXPECT_NEAR(kelvinOfSlider(slider, false), kelvin, kelvin * 1e-4);
        EXPECT_NEAR(kelvinOfSlider(kelvin, true), slider, 0.01);
    }
}
