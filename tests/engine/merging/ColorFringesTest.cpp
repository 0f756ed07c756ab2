#include "merging/ColorFringes.h"

#include <gtest/gtest.h>

TEST(ColorFringes, AreMeasuredInEncodedPictures)
{
    constexpr int size = 600;
    constexpr double scales[] = {1.0015, 1, 0.999}, strengths[] = {0.6, 1, 0.4};
    cv::Mat pixels(size, size, CV_8UC3);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x)
            for (int color = 0; color < 3; ++color) {
                const double u = (x + 0.5 - size / 2.) / scales[color],
                             v = (y + 0.5 - size / 2.) / scales[color];
                const double light = 0.5 + 0.12 * std::sin(0.31 * u + 0.17 * v)
                    + 0.12 * std::sin(0.11 * u - 0.37 * v) + 0.12 * std::sin(0.23 * v);
                pixels.at<cv::Vec3b>(y, x)[color]
                    = uchar(255 * std::pow(strengths[color] * light, 1 / 2.2) + 0.5);
            }
    const ColorScales found = measuredColorScales(pixels);
    EXPECT_NEAR(found.red, scales[0], 1e-4);
    EXPECT_NEAR(found.blue, scales[2], 1e-4);

    pixels = 100; // nothing to be seen
    EXPECT_EQ(measuredColorScales(pixels).red, 1);
}
