#include "pictures/PixelLevels.h"

#include <gtest/gtest.h>

// At the coarsest step below a stripe is hardly wider than a pixel.
static cv::Mat stripes()
{
    cv::Mat pixels(240, 1200, CV_32FC3);
    for (int x = 0; x < pixels.cols; ++x)
        pixels.col(x) = cv::Scalar::all(x / 10 % 2);
    return pixels;
}

static double deviation(const Tile& tile)
{
    cv::Scalar mean, deviation;
    cv::meanStdDev(tile.planes[1], mean, deviation);
    return deviation[0];
}

TEST(PixelLevels, KeepsDetailsInEverySize)
{
    const PixelLevels levels(stripes(), {1200, 240});
    for (const double step : {1.0, 2.0, 3.0, 3.9, 5.9}) {
        Tile straight(QRect(2, 2, int(1200 / step) - 4, 20)), warped(straight.rect());
        const QTransform toPicture = QTransform::fromScale(step, step);
        levels.sampleStraight(straight, toPicture, PixelLevels::Soft);
        levels.sampleWarped(warped, toPicture, nullptr, PixelLevels::Soft);
        EXPECT_GT(deviation(straight), 0.5 - 0.03 * step) << step;
        EXPECT_GT(deviation(warped), 0.5 - 0.03 * step) << step;
    }
}

TEST(PixelLevels, GoesOnWithItsCornerFarOutside)
{
    const PixelLevels levels(stripes(), {1200, 240});
    for (const double step : {0.5, 1.0, 2.0}) {
        Tile tile(QRect(-150, -150, 128, 128));
        levels.sampleStraight(tile, QTransform::fromScale(step, step), PixelLevels::Sharp);
        EXPECT_LT(deviation(tile), 1e-5) << step;
    }
}

TEST(PixelLevels, ThumbnailsAreCalm)
{
    cv::Mat pixels(2400, 3600, CV_8UC3);
    cv::RNG(1).fill(pixels, cv::RNG::UNIFORM, 0, 256);
    const PixelLevels levels(pixels, {3600, 2400});
    for (const char* what : {"out of the full picture", "out of a reduced one"}) {
        const Tile thumbnail = levels.reduced({45, 30});
        EXPECT_EQ(thumbnail.rect(), QRect(0, 0, 45, 30)) << what;
        EXPECT_NEAR(cv::mean(thumbnail.planes[1])[0], 0.5, 0.01) << what;
        EXPECT_LT(deviation(thumbnail), 0.05) << what;
        Tile used(QRect(0, 0, 450, 300));
        levels.sampleStraight(used, QTransform::fromScale(8, 8), PixelLevels::Sharp);
    }
}
