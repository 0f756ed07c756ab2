#include "light/LocalTone.h"

#include <gtest/gtest.h>

// Two flat sides with an edge between them, and texture of 0.1 stop on both.
static cv::Mat step(float dark, float bright)
{
    cv::Mat stops(256, 384, CV_32FC1);
    for (int y = 0; y < stops.rows; ++y)
        for (int x = 0; x < stops.cols; ++x)
            stops.at<float>(y, x)
                = (x < stops.cols / 2 ? dark : bright) + ((x / 2 + y / 2) % 2 ? 0.05f : -0.05f);
    return stops;
}

static double mean(const cv::Mat& plane, int x, int width)
{
    return cv::mean(plane.colRange(x, x + width))[0];
}

static double contrast(const cv::Mat& plane, int x)
{
    cv::Scalar average, deviation;
    cv::meanStdDev(plane.colRange(x, x + 40), average, deviation);
    return deviation[0] / 0.05;
}

TEST(LocalTone, MovesTonesAndKeepsDetailWithoutRims)
{
    const struct {
        const char* what;
        float dark, bright, slope, detail, width;
    } cases[] = {
        {"nothing to do", -6, -1, 1, 1, 1},
        {"compressed, 4 stops", -5, -1, 0.55, 1.35, 1},
        {"compressed, 8 stops", -8, 0, 0.35, 1, 1},
        {"more detail", -6, -2, 1, 1.9, 0.7},
        {"less detail", -6, -2, 1, 0.1, 0.22},
    };
    for (const auto& [what, dark, bright, slope, detail, width] : cases) {
        const cv::Mat stops = step(dark, bright);
        const LocalTone tone{
            [&](float x) { return slope * x; }, [&](float) { return detail; }, width};
        const cv::Mat out = stops + tone.gainOf(stops);
        EXPECT_NEAR(mean(out, 0, 40), slope * dark, 0.2) << what;
        EXPECT_NEAR(mean(out, 344, 40), slope * bright, 0.2) << what;
        for (const int x : {4, 20, 60, 120, 160, 180, 186}) { // up to 2 pixels beside the edge
            EXPECT_NEAR(mean(out, x, 4), mean(out, 0, 40), 0.15) << what << " at " << x;
            EXPECT_NEAR(mean(out, 380 - x, 4), mean(out, 344, 40), 0.15) << what << " at " << x;
        }
        EXPECT_NEAR(contrast(out, 80), detail, 0.25) << what;
        EXPECT_NEAR(contrast(out, 260), detail, 0.25) << what;
    }
}

TEST(LocalTone, TakesPlanesOfAnySize)
{
    for (const cv::Size size : {cv::Size(1, 1), cv::Size(3, 2), cv::Size(5, 7), cv::Size(1024, 1),
             cv::Size(9, 200), cv::Size(33, 31)}) {
        cv::Mat stops(size, CV_32FC1);
        cv::randu(stops, -9, 2);
        const LocalTone tone{[](float x) { return x; }, [](float) { return 1.f; }};
        EXPECT_LT(cv::norm(tone.gainOf(stops), cv::NORM_INF), 1e-3) << size;
    }
}
