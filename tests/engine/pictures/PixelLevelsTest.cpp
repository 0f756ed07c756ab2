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
