#include "layers/MaskValues.h"

#include <opencv2/imgproc.hpp>

// Wider than a block, with odd sides and something to see everywhere.
static cv::Mat waves(int width = 601, int height = 333)
{
    cv::Mat plane(height, width, CV_32FC1);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            plane.at<float>(y, x) = 0.5 + 0.25 * std::sin(x * 0.05) + 0.25 * std::cos(y * 0.07);
    return plane;
}

static double difference(const cv::Mat& a, const cv::Mat& b)
{
    return cv::norm(a, b, cv::NORM_INF);
}

static QTransform at(double scale) { return QTransform::fromScale(1 / scale, 1 / scale); }

TEST(MaskPixels, CopiesKeepTheirPixels)
{
    MaskPixels pixels = MaskPixels::fromPlane(waves());
    const MaskPixels copy = pixels;
    const cv::Mat before = copy.plane();

    pixels.write({250, 100}, cv::Mat(80, 90, CV_16UC1, cv::Scalar(65535)));

    EXPECT_EQ(difference(copy.plane(), before), 0);
    EXPECT_NE(pixels.revision(), copy.revision());
    EXPECT_EQ(pixels.read({250, 100, 90, 80}).at<quint16>(79, 89), 65535);
    EXPECT_EQ(difference(pixels.read({340, 0, 261, 333}), copy.read({340, 0, 261, 333})), 0);
}

TEST(MaskPixels, KnowsWhetherAnythingShows)
{
    MaskPixels pixels({600, 300}, 0);
    EXPECT_TRUE(pixels.isBlack());
    pixels.write({599, 299}, cv::Mat(1, 1, CV_16UC1, cv::Scalar(1)));
    EXPECT_FALSE(pixels.isBlack());
    pixels.write({599, 299}, cv::Mat(1, 1, CV_16UC1, cv::Scalar(0)));
    EXPECT_TRUE(pixels.isBlack());
}

TEST(MaskPixels, LooksAlikeAtEveryScale)
{
    const MaskPixels pixels = MaskPixels::fromPlane(waves());
    for (const double scale : {1., 0.7, 0.3, 0.1, 1.6})
        for (const double blur : {0., 1., 7., 30.}) {
            const QRect whole(0, 0, std::ceil(601 * scale), std::ceil(333 * scale));
            const QTransform toMask = QTransform::fromTranslate(-0.4, -0.7) * at(scale);
            const cv::Mat values = pixels.sampled(whole, toMask, blur);

            // Tiles meet without a seam.
            const QRect tile(whole.width() / 3, whole.height() / 3, 17, 9);
            EXPECT_LT(
                difference(values({tile.x(), tile.y(), 17, 9}), pixels.sampled(tile, toMask, blur)),
                1e-5)
                << scale << ' ' << blur;

            // A blurred wave is a lower wave.
            const double x = (tile.x() + 0.1) / scale - 0.5, y = (tile.y() - 0.2) / scale - 0.5;
            const double expected = 0.5
                + 0.25 * std::sin(x * 0.05) * std::exp(-std::pow(blur * 0.05, 2) / 2)
                + 0.25 * std::cos(y * 0.07) * std::exp(-std::pow(blur * 0.07, 2) / 2);
            EXPECT_NEAR(values.at<float>(tile.y(), tile.x()), expected, 0.01)
                << scale << ' ' << blur;
        }
}

TEST(MaskPixels, ShowsFeatherAndDensity)
{
    cv::Mat half(200, 400, CV_32FC1, cv::Scalar(0));
    half.colRange(200, 400).setTo(1);
    MaskState mask;
    mask.pixels = MaskPixels::fromPlane(half);
    mask.feather = 60; // a deviation of 20
    mask.density = 50;

    const cv::Mat values = maskValues(mask, {0, 0, 200, 100}, at(0.5));
    EXPECT_NEAR(values.at<float>(50, 20), 0.5, 0.002);
    EXPECT_NEAR(values.at<float>(50, 90), 0.5 + 0.5 * 0.1711, 0.005); // 19 pixels before the edge
    EXPECT_NEAR(values.at<float>(50, 180), 1, 0.002);
}
