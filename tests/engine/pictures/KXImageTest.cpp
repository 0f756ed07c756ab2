#include "pictures/KXImage.h"

#include <QColorSpace>

#include <gtest/gtest.h>

using Pixels = std::vector<std::vector<int>>; // red of each pixel, rows from the top

static KXImage::Ref picture(const Pixels& reds)
{
    cv::Mat pixels(int(reds.size()), int(reds[0].size()), CV_8UC3);
    for (int y = 0; y < pixels.rows; ++y)
        for (int x = 0; x < pixels.cols; ++x)
            pixels.at<cv::Vec3b>(y, x) = cv::Vec3b(uchar(reds[y][x]), 0, 0);
    return std::make_shared<KXImage>(pixels, ColorProfile::sRGB());
}

static Pixels redsOf(const KXImage::Ref& image)
{
    Pixels reds;
    for (int y = 0; y < int(image->imageHeight()); ++y)
        for (int x = 0; x < int(image->imageWidth()); ++x) {
            reds.resize(y + 1);
            reds[y].push_back(image->pixels().at<cv::Vec3b>(y, x)[0]);
        }
    return reds;
}

TEST(KXImage, TurnsUprightAfterEachOrientation)
{
    const auto image = picture({{1, 2, 3}, {4, 5, 6}});
    const Pixels expected[] = {
        {{1, 2, 3}, {4, 5, 6}},
        {{3, 2, 1}, {6, 5, 4}},
        {{6, 5, 4}, {3, 2, 1}},
        {{4, 5, 6}, {1, 2, 3}},
        {{1, 4}, {2, 5}, {3, 6}},
        {{4, 1}, {5, 2}, {6, 3}},
        {{6, 3}, {5, 2}, {4, 1}},
        {{3, 6}, {2, 5}, {1, 4}},
    };
    for (int orientation = 1; orientation <= 8; ++orientation)
        EXPECT_EQ(redsOf(image->imageByApplyingOrientation(orientation)), expected[orientation - 1])
            << orientation;
}

TEST(KXImage, TurnsLargePicturesStripByStrip)
{
    cv::Mat pixels(301, 201, CV_32FC3);
    cv::randu(pixels, 0, 1);
    const KXImage image(pixels, ColorProfile::working());
    const auto turned = image.imageByApplyingOrientation(6)->imageByApplyingOrientation(8);
    EXPECT_EQ(cv::norm(turned->pixels(), pixels, cv::NORM_INF), 0);
}

TEST(KXImage, MeasuresRegionsFromTheBottomLeft)
{
    const auto image = picture({{1, 2, 3}, {4, 5, 6}, {7, 8, 9}});
    EXPECT_EQ(redsOf(image->tileForRect({0, 0, 2, 1}, {2, 1})), (Pixels{{7, 8}}));
    EXPECT_EQ(redsOf(image->tileForRect({1, 1, 2, 2}, {2, 2})), (Pixels{{2, 3}, {5, 6}}));
    EXPECT_FALSE(image->tileForRect({5, 5, 2, 2}, {2, 2}));

    EXPECT_EQ(redsOf(image->imageWithCropRect({0, 1, 2, 2}, 0)), (Pixels{{1, 2}, {4, 5}}));
    // The frame of the crop turns counter-clockwise, so its picture turns clockwise.
    EXPECT_EQ(redsOf(image->imageWithCropRect({0, 0, 3, 3}, M_PI / 2)),
        (Pixels{{7, 4, 1}, {8, 5, 2}, {9, 6, 3}}));
}

TEST(KXImage, ScalesWithoutDarkeningOrShifting)
{
    cv::Mat pixels(60, 90, CV_32FC1);
    for (int y = 0; y < pixels.rows; ++y)
        for (int x = 0; x < pixels.cols; ++x)
            pixels.at<float>(y, x) = float(x + 0.5) / 90;
    for (const QSizeF size : {QSizeF(30, 20), QSizeF(180, 120), QSizeF(45, 120)}) {
        const auto scaled = KXImage(pixels, {}).resize(size);
        ASSERT_EQ(scaled->size(), size);
        for (int x = 2; x < size.width() - 2; ++x)
            EXPECT_NEAR(scaled->floatImageData()[x], (x + 0.5) / size.width(), 1e-3);
    }
}

TEST(KXImage, PaintsInTheColorsOfTheScreen)
{
    const KXImage image(cv::Mat(1, 1, CV_32FC3, cv::Scalar(1.3, 0.5, -0.2)), ColorProfile::sRGB());
    EXPECT_EQ(image.CGImage().pixel(0, 0), qRgb(255, 128, 0));

    // Green of Adobe RGB at 200 is more than sRGB can show.
    const KXImage wide(
        cv::Mat(1, 1, CV_8UC3, cv::Scalar(100, 200, 100)), ColorProfile::withCode(2));
    EXPECT_EQ(wide.CGImage().pixel(0, 0), qRgb(0, 201, 92));

    EXPECT_EQ(KXImage(cv::Mat(1, 1, CV_16UC1, cv::Scalar(65535)), {}).CGImage().pixel(0, 0),
        qRgb(255, 255, 255));
    EXPECT_TRUE(KXImage(cv::Mat(), ColorProfile::sRGB()).CGImage().isNull());
}

TEST(KXImage, ShowsWhatCallersPatch)
{
    const auto image = picture({{0, 0}});
    EXPECT_EQ(qRed(image->CGImage().pixel(1, 0)), 0);
    image->floatImageData()[3] = 1;
    EXPECT_EQ(qRed(image->CGImage().pixel(1, 0)), 255);
}

TEST(KXImage, WrapsPaintedPictures)
{
    QImage painted(3, 2, QImage::Format_ARGB32_Premultiplied);
    painted.fill(qRgb(10, 20, 30));
    EXPECT_EQ(
        KXImage::fromImage(painted)->CGImage(), painted.convertToFormat(QImage::Format_RGB32));

    QImage deep(3, 2, QImage::Format_RGBA64);
    deep.fill(QColor::fromRgba64(1000, 2000, 3000));
    deep.setColorSpace(QColorSpace::AdobeRgb);
    const auto image = KXImage::fromImage(deep);
    EXPECT_EQ(image->pixels().at<cv::Vec3w>(1, 2), cv::Vec3w(1000, 2000, 3000));
    EXPECT_EQ(image->colorSpace(), ColorProfile::withCode(2));

    EXPECT_FALSE(KXImage::fromImage({}));
}
