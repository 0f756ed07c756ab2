#include "light/Wavelets.h"

#include <QSize>

static cv::Mat noise(int width, int height)
{
    cv::Mat plane(height, width, CV_32FC1);
    cv::RNG random(7);
    random.fill(plane, cv::RNG::NORMAL, 0, 1);
    return plane;
}

static double deviation(const cv::Mat& plane)
{
    cv::Scalar mean, deviation;
    cv::meanStdDev(plane, mean, deviation);
    return deviation[0];
}

static double largestDifference(const cv::Mat& a, const cv::Mat& b)
{
    return cv::norm(a, b, cv::NORM_INF);
}

TEST(Wavelets, KnowTheNoiseOfEachLevel)
{
    const float known[] = {0.889f, 0.200f, 0.086f, 0.041f, 0.020f};
    for (const double scale : {1., 0.6}) { // between pixels, and with fewer levels
        cv::Mat plane = noise(700, 700) * scale;
        int levels = 0;
        changeDetails({&plane, 1}, {}, scale, 5,
            [&](const WaveletLevel& level, std::span<cv::Mat> details, std::span<const cv::Mat>) {
                ++levels;
                EXPECT_NEAR(deviation(details[0]) / level.noise, 1, 0.1) << level.number;
                if (scale == 1) {
                    EXPECT_NEAR(level.noise, known[level.number], 0.002) << level.number;
                }
            });
        EXPECT_EQ(levels, 5);
    }
}

TEST(Wavelets, PutTogetherWhatTheyTookApart)
{
    for (const auto& [size, scale] : {std::pair{QSize(101, 64), 1.}, {QSize(64, 33), 0.7},
             {QSize(30, 40), 0.2}, {QSize(3, 2), 1.}, {QSize(1, 1), 1.}}) {
        const cv::Mat plane = noise(size.width(), size.height());
        cv::Mat result = plane.clone();
        changeDetails({&result, 1}, {1, 3}, scale, 5, [](auto&&...) {});
        EXPECT_LT(largestDifference(result, plane), 1e-5) << size.width() << " at " << scale;
    }
}
