#include "merging/MovedFrame.h"

#include <gtest/gtest.h>

static float wave(double x, double y, int color)
{
    return float(
        0.5 + 0.2 * std::sin(0.9 * x + 0.4 * y + color) + 0.2 * std::cos(0.7 * y - 0.3 * x));
}

static cv::Mat waves(int type)
{
    cv::Mat pixels(200, 400, CV_32FC3);
    for (int y = 0; y < pixels.rows; ++y)
        for (int x = 0; x < pixels.cols; ++x)
            for (int color = 0; color < 3; ++color)
                pixels.at<cv::Vec3f>(y, x)[color] = wave(x + 0.5, y + 0.5, color);
    pixels.convertTo(pixels, type, type == CV_8U ? 255 : type == CV_16U ? 65535 : 1);
    return pixels;
}

TEST(MovedFrame, ReadsBetweenPixels)
{
    const QTransform shift = QTransform::fromTranslate(3.5, -2.25);
    const QTransform turn = QTransform().rotate(1.5) * QTransform::fromTranslate(8, -9);
    const QTransform tilt(1, 0, 2e-6, 0, 1, -1e-6, 1.3, 0.4, 1);
    const QTransform larger = QTransform::fromScale(1.002, 1.002);
    const struct {
        const char* what;
        int type;
        std::array<QTransform, 3> toFrame;
    } cases[] = {
        {"copy", CV_8U, {}},
        {"whole pixels", CV_16U, {shift * shift, shift * shift, shift * shift}},
        {"shift", CV_8U, {shift, shift, shift}},
        {"turn", CV_16U, {turn, turn, turn}},
        {"perspective", CV_32F, {tilt, tilt, tilt}},
        {"colors apart", CV_32F, {larger, {}, larger.inverted()}},
    };
    for (const auto& [what, type, toFrame] : cases) {
        Tile tile(QRect(20, 30, 350, 140));
        readMoved(waves(type), toFrame, tile);
        float error = 0;
        for (int color = 0; color < 3; ++color)
            for (int y = 0; y < tile.height(); ++y)
                for (int x = 0; x < tile.width(); ++x) {
                    const QPointF place = toFrame[color].map(QPointF(20.5 + x, 30.5 + y));
                    const float expected = wave(place.x(), place.y(), color);
                    error = std::max(error, std::abs(tile.row(color, y)[x] - expected));
                }
        EXPECT_LT(error, 0.01) << what;
    }
}

TEST(MovedFrame, RepeatsItsEdge)
{
    const cv::Mat pixels(20, 20, CV_8UC3, cv::Scalar(51, 102, 255));
    for (const double way : {15.0, 15.5, 400.5}) {
        const QTransform toFrame = QTransform::fromTranslate(way, -way);
        Tile tile(QRect(0, 0, 20, 20));
        readMoved(pixels, {toFrame, toFrame, toFrame}, tile);
        EXPECT_NEAR(tile.row(0, 0)[19], 0.2, 1e-5);
        EXPECT_NEAR(tile.row(2, 19)[0], 1, 1e-5);
    }
}

TEST(MovedFrame, DrawsNoRimsBesideLamps)
{
    cv::Mat pixels(40, 40, CV_32FC3, cv::Scalar::all(0.01));
    pixels({15, 15, 10, 10}) = cv::Scalar::all(1);
    const QTransform toFrame = QTransform::fromTranslate(0.5, 0.3);
    Tile tile(QRect(0, 0, 40, 40));
    readMoved(pixels, {toFrame, toFrame, toFrame}, tile);
    double darkest, brightest;
    cv::minMaxLoc(tile.planes[1], &darkest, &brightest);
    EXPECT_GT(darkest, 0.003);
    EXPECT_LT(brightest, 1.5);
}
