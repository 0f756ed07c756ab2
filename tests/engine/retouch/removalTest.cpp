#include "retouch/removal.h"

#include <gtest/gtest.h>

#include <opencv2/imgproc.hpp>

#include <functional>

using Shade = std::function<double(int x, int y)>; // 0 to 1

static cv::Mat pictureOf(const Shade& shade, cv::Size size)
{
    cv::Mat pixels(size, CV_16UC3);
    cv::RNG noise(5);
    for (int y = 0; y < size.height; ++y)
        for (int x = 0; x < size.width; ++x) {
            const double value = shade(x, y) + noise.gaussian(0.01);
            pixels.at<cv::Vec3w>(y, x)
                = cv::Vec3w(cv::Vec3d(value, 0.8 * value, 0.2 + 0.5 * value) * 65535);
        }
    return pixels;
}

// Average and largest difference of small neighborhoods, so that noise doesn't count.
static std::pair<double, double> difference(const cv::Mat& a, const cv::Mat& b, const cv::Mat& mask)
{
    cv::Mat softA, softB, differences;
    cv::GaussianBlur(a, softA, {0, 0}, 1.5);
    cv::GaussianBlur(b, softB, {0, 0}, 1.5);
    cv::absdiff(softA, softB, differences);
    cv::extractChannel(differences, differences, 0);
    double largest;
    cv::minMaxLoc(differences, nullptr, &largest, nullptr, nullptr, mask);
    return {cv::mean(differences, mask)[0] / 65535, largest / 65535};
}

// Hides the marked places under another color first.
static void expectContinued(const cv::Mat& truth, const cv::Mat& marks, const char* what)
{
    cv::Mat pixels = truth.clone();
    pixels.setTo(cv::Scalar(65535, 0, 65535), marks);
    ASSERT_TRUE(removeMarked(pixels, marks)) << what;
    const auto [average, largest] = difference(pixels, truth, marks);
    EXPECT_LT(average, 0.01) << what;
    EXPECT_LT(largest, 0.1) << what;
    EXPECT_EQ(cv::norm(pixels, truth, cv::NORM_INF, marks == 0), 0) << what;
}

TEST(removal, ContinuesWhatSurroundsTheHole)
{
    const std::pair<const char*, Shade> cases[]
        = {{"bricks",
               [](int x, int y) { return y % 16 < 3 || (x + y / 16 * 12) % 24 < 3 ? 0.8 : 0.4; }},
            {"a horizon", [](int x, int y) { return y < 70 + x / 10 ? 0.7 : 0.2; }},
            {"a shaded sky", [](int x, int y) { return 0.3 + 0.002 * y + 0.0005 * x; }}};
    for (const auto& [what, shade] : cases) {
        const cv::Mat truth = pictureOf(shade, {200, 150});
        cv::Mat marks = cv::Mat::zeros(truth.size(), CV_8UC1);
        cv::circle(marks, {100, 75}, 22, cv::Scalar(255), cv::FILLED);
        expectContinued(truth, marks, what);
    }

    const cv::Mat wide = pictureOf([](int x, int) { return x % 12 < 5 ? 0.8 : 0.4; }, {2300, 64});
    cv::Mat wire = cv::Mat::zeros(wide.size(), CV_8UC1);
    cv::line(wire, {5, 10}, {2290, 50}, cv::Scalar(255), 5);
    expectContinued(wide, wire, "a wire that is filled piece by piece");
}

static double smoothStep(double distance, double blur) // from 0 to 1 around 0
{
    return 1 / (1 + std::exp(-distance / blur));
}

TEST(removal, ContinuesLinesThatCrossTheHole)
{
    const auto ground
        = [](int x, int y) { return 0.35 + 0.1 * std::sin(x / 90.) * std::cos(y / 70.); };
    const auto stem = [&](double slope, double width, double dark) {
        return [=](int x, int y) {
            const double bow = 0.0012 * (x - 200) * (x - 200);
            const double distance
                = std::abs((y - 150 - slope * (x - 200) - bow) / std::hypot(1, slope));
            const double share = smoothStep(width / 2 - distance, 0.7);
            return ground(x, y) * (1 - share) + (0.8 - dark * (200 - x) / 200.) * share;
        };
    };
    const auto rim = [&](int x, int y) {
        const double share = smoothStep(std::hypot(x - 200, y - 330) - 180, 0.7);
        return ground(x, y) * share + 0.85 * (1 - share);
    };
    const std::pair<const char*, Shade> cases[] = {
        {"a bent twig", stem(-0.3, 16, 0)},
        {"a shaded stem", stem(-0.7, 16, 0.2)},
        {"a thick stem", stem(0.2, 34, 0.1)},
        {"a round edge", rim},
    };
    for (const auto& [what, shade] : cases) {
        const cv::Mat truth = pictureOf(shade, {400, 300});
        cv::Mat marks = cv::Mat::zeros(truth.size(), CV_8UC1);
        cv::circle(marks, {200, 150}, 52, cv::Scalar(255), cv::FILLED);
        expectContinued(truth, marks, what);
    }
}

TEST(removal, DrawsNothingAgainThatWasMarkedWhole)
{
    const cv::Mat truth = pictureOf([](int x, int) { return 0.3 + 0.0003 * x; }, {400, 300});
    cv::Mat pixels = truth.clone(), marks = cv::Mat::zeros(truth.size(), CV_8UC1);
    cv::line(pixels, {0, 100}, {399, 180}, cv::Scalar(60000, 50000, 40000), 6); // a wire
    cv::line(marks, {60, 112}, {340, 168}, cv::Scalar(255), 20); // a part of it
    ASSERT_TRUE(removeMarked(pixels, marks));
    cv::Mat middle = marks.clone();
    middle.colRange(0, 130) = 0;
    middle.colRange(270, 400) = 0;
    EXPECT_LT(difference(pixels, truth, middle).second, 0.1);
}

TEST(removal, FillsAtTheEdgeOfThePicture)
{
    cv::Mat pixels = pictureOf([](int, int) { return 0.5; }, {101, 67});
    const cv::Mat truth = pixels.clone();
    cv::Mat marks(pixels.size(), CV_8UC1, cv::Scalar(0));
    marks(cv::Rect(0, 0, 20, 15)) = 255;
    marks(cv::Rect(70, 40, 31, 27)) = 255;
    pixels.setTo(cv::Scalar(65535, 0, 65535), marks);
    ASSERT_TRUE(removeMarked(pixels, marks));
    EXPECT_LT(difference(pixels, truth, marks).second, 0.03);
}

TEST(removal, AlwaysGivesTheSameResult)
{
    const cv::Mat picture = pictureOf([](int x, int y) { return (x ^ y) % 32 / 32.; }, {160, 120});
    cv::Mat marks = cv::Mat::zeros(picture.size(), CV_8UC1), first = picture.clone();
    cv::line(marks, {10, 10}, {150, 100}, cv::Scalar(255), 9);
    ASSERT_TRUE(removeMarked(first, marks));
    for (int i = 0; i < 3; ++i) {
        cv::Mat again = picture.clone();
        ASSERT_TRUE(removeMarked(again, marks));
        EXPECT_EQ(cv::norm(again, first, cv::NORM_INF), 0);
    }
}

TEST(removal, RefusesWhereNothingIsLeft)
{
    for (const cv::Size size : {cv::Size(60, 40), cv::Size(5, 90)}) {
        cv::Mat pixels = pictureOf([](int, int) { return 0.5; }, size);
        cv::Mat marks(size, CV_8UC1, cv::Scalar(255));
        marks.at<uchar>(0, 0) = 0;
        EXPECT_FALSE(removeMarked(pixels, marks));
    }
}
