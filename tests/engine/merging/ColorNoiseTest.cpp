#include "merging/ColorNoise.h"

// Even gray light as a sensor sees it: each color with noise of its own.
static PictureFile noisyFile(bool isRaw)
{
    PictureFile file;
    file.pixels.create(300, 400, CV_16UC3);
    cv::RNG(1).fill(file.pixels, cv::RNG::NORMAL, 9000, 900);
    file.info.isRaw = isRaw;
    file.info.size = {400, 300};
    return file;
}

static double colorNoise(const cv::Mat& pixels)
{
    cv::Mat colors[3], difference;
    cv::split(pixels, colors);
    cv::subtract(colors[0], colors[1], difference, {}, CV_32F);
    cv::Scalar mean, deviation;
    cv::meanStdDev(difference, mean, deviation);
    return deviation[0];
}

TEST(ColorNoise, LeavesOnlyCameraFiles)
{
    for (const bool isRaw : {true, false}) {
        PictureFile file = noisyFile(isRaw);
        const double before = colorNoise(file.pixels), light = cv::mean(file.pixels)[1];
        removeColorNoise(file, {});
        const double left = colorNoise(file.pixels) / before;
        EXPECT_TRUE(isRaw ? left < 0.5 : left == 1) << left;
        EXPECT_NEAR(cv::mean(file.pixels)[1], light, 0.01 * light);
    }
}
