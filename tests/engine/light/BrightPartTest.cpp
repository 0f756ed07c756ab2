#include "light/BrightPart.h"

#include <gtest/gtest.h>

#include <opencv2/imgproc.hpp>

// Eight stops between what is bright and what is dark.
static cv::Mat scene(const std::function<void(cv::Mat&)>& drawBright)
{
    cv::Mat stops(400, 600, CV_32FC1, cv::Scalar(-4));
    drawBright(stops);
    return stops;
}

static void fill(cv::Mat& stops, cv::Rect place) { stops(place) = 4; }

TEST(BrightPart, TellsWindowsFromAllElseThatIsBright)
{
    const struct {
        const char* what;
        cv::Mat stops;
        bool isWindow;
    } cases[] = {
        {"a window", scene([](cv::Mat& stops) {
             fill(stops, {200, 80, 150, 180});
         }),
            true},
        {"windows up to the ceiling", scene([](cv::Mat& stops) {
             fill(stops, {60, 0, 90, 300});
             fill(stops, {300, 0, 90, 300});
         }),
            true},
        {"the sky between two walls", scene([](cv::Mat& stops) {
             fill(stops, {200, 0, 200, 400});
         }),
            false},
        {"the sky between houses", scene([](cv::Mat& stops) {
             fill(stops, {0, 0, 600, 40});
             fill(stops, {100, 0, 180, 250});
         }),
            false},
        {"the sky between trees", scene([](cv::Mat& stops) {
             cv::RNG random(7);
             for (int i = 0; i < 60; ++i)
                 cv::circle(stops, {random.uniform(0, 600), random.uniform(0, 200)},
                     random.uniform(3, 25), 4, cv::FILLED);
         }),
            false},
        {"blades of grass", scene([](cv::Mat& stops) {
             for (int x = 0; x < 600; x += 12)
                 fill(stops, {x, 150, 4, 200});
         }),
            false},
        {"the sun over the sea", scene([](cv::Mat& stops) {
             cv::circle(stops, {300, 150}, 90, 4, cv::FILLED);
         }),
            false},
        {"nothing", scene([](cv::Mat&) {}), false},
        {"a single pixel", cv::Mat(1, 1, CV_32FC1, cv::Scalar(0)), false},
    };
    for (const auto& [what, stops, isWindow] : cases)
        EXPECT_NEAR(BrightPart::of(stops).isWindow, isWindow, 0.05) << what;

    // A picture on its side has its sky there, too.
    const cv::Mat sky = scene([](cv::Mat& stops) { fill(stops, {0, 0, 600, 120}); });
    cv::Mat stored;
    cv::rotate(sky, stored, cv::ROTATE_90_COUNTERCLOCKWISE);
    EXPECT_NEAR(BrightPart::of(sky).isSky, 1, 0.05);
    EXPECT_NEAR(BrightPart::of(stored, 6).isSky, 1, 0.05);
    EXPECT_NEAR(BrightPart::of(stored, 8).isSky, 0, 0.05);
}
