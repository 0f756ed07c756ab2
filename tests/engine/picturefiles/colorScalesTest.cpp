#include "picturefiles/colorScales.h"

#include <gtest/gtest.h>

// Waves of several lengths and directions; red is drawn larger, blue smaller.
TEST(ColorScales, FindsWhatTheLensDid)
{
    constexpr int size = 600;
    constexpr double scales[] = {1.0015, 1, 0.999}, strengths[] = {0.6, 1, 0.4};
    Mosaic mosaic;
    mosaic.numbers.create(size, size, CV_16UC1);
    mosaic.redColumn = 1;
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            const int color = mosaic.colorAt(y, x);
            const double u = (x + 0.5 - size / 2.) / scales[color],
                         v = (y + 0.5 - size / 2.) / scales[color];
            const double light = 0.5 + 0.12 * std::sin(0.31 * u + 0.17 * v)
                + 0.12 * std::sin(0.11 * u - 0.37 * v) + 0.12 * std::sin(0.23 * v);
            mosaic.numbers.at<ushort>(y, x) = ushort(strengths[color] * light * 65535);
        }
    const ColorScales found = measuredColorScales(mosaic);
    EXPECT_NEAR(found.red, scales[0], 1e-4);
    EXPECT_NEAR(found.blue, scales[2], 1e-4);

    mosaic.numbers = 30000; // nothing to be seen
    EXPECT_EQ(measuredColorScales(mosaic).red, 1);
}
