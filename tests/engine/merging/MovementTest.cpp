#include "merging/Movement.h"

#include <opencv2/imgproc.hpp>

#include <gtest/gtest.h>

static constexpr int width = 600, height = 400, margin = 60;

// Light with details of all sizes, and a window that is six stops brighter than the room.
static cv::Mat scene(int seed)
{
    cv::RNG random(seed);
    cv::Mat stops = cv::Mat::zeros(height + 2 * margin, width + 2 * margin, CV_32F);
    for (int cells = 6; cells <= 240; cells *= 2) {
        cv::Mat grid(cells, cells, CV_32F), large;
        random.fill(grid, cv::RNG::NORMAL, 0, 0.4);
        cv::resize(grid, large, stops.size(), 0, 0, cv::INTER_CUBIC);
        stops += large;
    }
    stops({400, 100, 200, 200}) += 6;
    cv::exp(stops * std::log(2) - 2, stops);
    return stops;
}

// From the middle of the picture.
static QTransform moved(double x, double y, double degrees, double scale = 1)
{
    QTransform transform = QTransform::fromTranslate(-width / 2., -height / 2.);
    transform *= QTransform().rotate(degrees) * QTransform::fromScale(scale, scale);
    return transform * QTransform::fromTranslate(width / 2. + x, height / 2. + y);
}

static Exposure exposed(
    const cv::Mat& light, const QTransform& toFrame, double stops, bool isLinear = false)
{
    // OpenCV counts from the middle of the first pixel.
    const QTransform t = QTransform::fromTranslate(0.5 - margin, 0.5 - margin) * toFrame
        * QTransform::fromTranslate(-0.5, -0.5);
    const cv::Matx33d matrix(
        t.m11(), t.m21(), t.m31(), t.m12(), t.m22(), t.m32(), t.m13(), t.m23(), t.m33());
    cv::Mat seen, noise(height, width, CV_32F), codes;
    cv::warpPerspective(light, seen, matrix, noise.size(), cv::INTER_CUBIC);
    cv::RNG(int(100 * stops) + 1).fill(noise, cv::RNG::NORMAL, 0, 0.004);
    seen = cv::max(seen * std::exp2(stops) + noise, 0);
    if (isLinear) {
        seen.convertTo(codes, CV_16U, 65535);
    } else {
        cv::pow(seen, 1 / 2.2, seen);
        seen.convertTo(codes, CV_8U, 255);
    }
    cv::merge(std::vector<cv::Mat>{codes, codes, codes}, codes);
    return {codes, isLinear, stops};
}

static double largestError(const QTransform& found, const QTransform& expected)
{
    double largest = 0;
    for (const QPointF corner :
        {QPointF(0, 0), QPointF(width, 0), QPointF(0, height), QPointF(width, height)}) {
        const QPointF error = found.map(corner) - expected.map(corner);
        largest = std::max(largest, std::hypot(error.x(), error.y()));
    }
    return largest;
}

TEST(Movement, FindsHowTheCameraMoved)
{
    const cv::Mat light = scene(1);
    const struct {
        const char* what;
        QTransform dark, bright;
        bool isLinear = false;
    } cases[] = {
        {"shift", moved(9.3, -4.6, 0), moved(-2.5, 7.7, 0)},
        {"turn and shift", moved(9.3, -4.6, 0.3), moved(-12, 5, -2)},
        {"zoom", moved(1, 1, 0, 1.004), moved(0, 0, 0.1, 0.997)},
        {"tilt", QTransform(1, 0, 1e-5, 0, 1, 0, 0, 0, 1) * moved(4, 1, 0), moved(0, 9, 0)},
        {"camera files", moved(3.5, -1.5, 0.2), moved(-6, 2.3, -0.4), true},
        {"far", moved(-30, 20, 0.5), moved(35, -25, 0)},
    };
    for (const auto& [what, dark, bright, isLinear] : cases) {
        const std::vector<Movement> found = movementsOnto(1,
            {exposed(light, dark, -2, isLinear), exposed(light, {}, 0, isLinear),
                exposed(light, bright, 2, isLinear)},
            {});
        ASSERT_EQ(found.size(), 3u);
        EXPECT_TRUE(found[1].toFrame.isIdentity());
        EXPECT_LT(largestError(found[0].toFrame, dark), 0.1) << what;
        EXPECT_LT(largestError(found[2].toFrame, bright), 0.1) << what;
        EXPECT_GT(std::min(found[0].likeness, found[2].likeness), 0.8) << what;
    }
}

TEST(Movement, StandsStillOnATripod)
{
    const cv::Mat light = scene(2);
    for (const Movement& movement : movementsOnto(
             0, {exposed(light, {}, -3), exposed(light, {}, 0), exposed(light, {}, 3)}, {}))
        EXPECT_TRUE(movement.toFrame.isIdentity());
}

TEST(Movement, IgnoresWhatMovesInFrontOfTheCamera)
{
    const QTransform shift = moved(5.4, 3.2, 0.1);
    Exposure first = exposed(scene(3), {}, 0), second = exposed(scene(3), shift, 1);
    const cv::Mat car = exposed(scene(4), {}, 0).pixels({0, 0, 230, 170});
    car.copyTo(first.pixels({70, 200, 230, 170}));
    car.copyTo(second.pixels({82, 200, 230, 170}));
    const std::vector<Movement> found = movementsOnto(0, {first, second}, {});
    EXPECT_LT(largestError(found[1].toFrame, shift), 0.1);
}

TEST(Movement, TellsWhenScenesDiffer)
{
    const Exposure black{cv::Mat::zeros(height, width, CV_8UC3)};
    const std::vector<Movement> found = movementsOnto(1,
        {black, exposed(scene(5), {}, 0), exposed(scene(6), {}, 1),
            exposed(scene(5), moved(3, 0, 0), 2)},
        {});
    for (const int other : {0, 2}) {
        EXPECT_LT(found[other].likeness, 0.5);
        EXPECT_TRUE(found[other].toFrame.isIdentity());
    }
    EXPECT_GT(found[3].likeness, 0.8) << "the frame behind it shows the first scene again";
}
