#include "merging/Movement.h"
#include "merging/reducedFrame.h"
#include "testScene.h"

#include <gtest/gtest.h>

using namespace testScene;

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

static std::vector<Movement> movementsOnto(
    int reference, const std::vector<cv::Mat>& frames, std::stop_token stop)
{
    std::vector<cv::Mat> reduced;
    for (const cv::Mat& frame : frames)
        reduced.push_back(reducedFrame(frame, reductionFor(frame)));
    return movementsOnto(reference, frames, reduced, stop);
}

TEST(Movement, FindsHowTheCameraMoved)
{
    const cv::Mat light = scene(1);
    const struct {
        const char* what;
        QTransform dark, bright;
        int depth = CV_8U;
        double step = 2; // stops
    } cases[] = {
        {"shift", moved(9.3, -4.6, 0), moved(-2.5, 7.7, 0)},
        {"turn and shift", moved(9.3, -4.6, 0.3), moved(-12, 5, -2)},
        {"zoom", moved(1, 1, 0, 1.004), moved(0, 0, 0.1, 0.997)},
        {"tilt", QTransform(1, 0, 1e-5, 0, 1, 0, 0, 0, 1) * moved(4, 1, 0), moved(0, 9, 0)},
        {"16 bits", moved(3.5, -1.5, 0.2), moved(-6, 2.3, -0.4), CV_16U},
        {"far", moved(-30, 20, 0.5), moved(35, -25, 0)},
        {"little in common", moved(5, -7.5, 0.1), moved(-9, 2.4, -0.3), CV_8U, 3.5},
    };
    for (const auto& [what, dark, bright, depth, step] : cases) {
        const std::vector<Movement> found = movementsOnto(1,
            {exposed(light, dark, -step, depth), exposed(light, {}, 0, depth),
                exposed(light, bright, step, depth)},
            {});
        ASSERT_EQ(found.size(), 3u);
        EXPECT_TRUE(found[1].toFrame.isIdentity());
        EXPECT_LT(largestError(found[0].toFrame, dark), 0.1) << what;
        EXPECT_LT(largestError(found[2].toFrame, bright), 0.1) << what;
        EXPECT_GT(std::min(found[0].likeness, found[2].likeness), 0.8) << what;
    }
}

TEST(Movement, FindsItInNarrowStrips)
{
    // Columns of a scene, one below the other.
    constexpr int across = 40;
    const auto strip = [](const cv::Mat& frame) {
        std::vector<cv::Mat> columns;
        for (int x = 0; x < width; x += across)
            columns.push_back(frame.colRange(x, x + across));
        cv::Mat joined;
        cv::vconcat(columns, joined);
        return joined;
    };
    const cv::Mat light = scene(7);
    const cv::Mat still = strip(exposed(light, {}, 0));
    const cv::Mat shifted = strip(exposed(light, moved(3.3, -4.6, 0), 2));
    for (const bool isTall : {true, false}) {
        const auto laid = [=](const cv::Mat& frame) { return isTall ? frame : cv::Mat(frame.t()); };
        const Movement found = movementsOnto(0, {laid(still), laid(shifted)}, {})[1];
        const QPointF way = found.toFrame.map(QPointF(20, 20)) - QPointF(20, 20);
        EXPECT_NEAR(isTall ? way.x() : way.y(), 3.3, 0.1) << isTall;
        EXPECT_NEAR(isTall ? way.y() : way.x(), -4.6, 0.1) << isTall;
        EXPECT_GT(found.likeness, 0.8) << isTall;
    }
}

TEST(Movement, StandsStillOnATripod)
{
    const cv::Mat detailed = scene(2);
    cv::Mat soft(detailed.size(), CV_32F); // such as a sky
    for (int y = 0; y < soft.rows; ++y)
        for (int x = 0; x < soft.cols; ++x)
            soft.at<float>(y, x) = float(std::exp2(-4 + 0.01 * y + 0.003 * x));
    for (const cv::Mat& light : {detailed, soft})
        for (const Movement& movement : movementsOnto(
                 0, {exposed(light, {}, -3), exposed(light, {}, 0), exposed(light, {}, 3)}, {}))
            EXPECT_TRUE(movement.toFrame.isIdentity());
}

TEST(Movement, IgnoresWhatMovesInFrontOfTheCamera)
{
    const QTransform shift = moved(5.4, 3.2, 0.1);
    cv::Mat first = exposed(scene(3), {}, 0), second = exposed(scene(3), shift, 1);
    const cv::Mat car = exposed(scene(4), {}, 0)({0, 0, 230, 170});
    car.copyTo(first({70, 200, 230, 170}));
    car.copyTo(second({82, 200, 230, 170}));
    const std::vector<Movement> found = movementsOnto(0, {first, second}, {});
    EXPECT_LT(largestError(found[1].toFrame, shift), 0.1);
}

TEST(Movement, TellsWhenScenesDiffer)
{
    const cv::Mat black = cv::Mat::zeros(height, width, CV_8UC3);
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
