#pragma once

#include "light/Color.h"

#include <QTransform>

#include <opencv2/imgproc.hpp>

// Exposures of a scene whose light is known, as a shaken camera takes them.
namespace testScene {

inline constexpr int width = 600, height = 400, margin = 60;

// Light with details of all sizes, and a window that is six stops brighter than the room.
inline cv::Mat scene(int seed)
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
inline QTransform moved(double x, double y, double degrees, double scale = 1)
{
    QTransform transform = QTransform::fromTranslate(-width / 2., -height / 2.);
    transform *= QTransform().rotate(degrees) * QTransform::fromScale(scale, scale);
    return transform * QTransform::fromTranslate(width / 2. + x, height / 2. + y);
}

inline cv::Mat exposed(
    const cv::Mat& light, const QTransform& toFrame, double stops, int depth = CV_8U)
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
    seen.forEach<float>([](float& value, const int*) { value = exactlyEncoded(value); });
    seen.convertTo(codes, depth, depth == CV_8U ? 255 : 65535);
    cv::merge(std::vector<cv::Mat>{codes, codes, codes}, codes);
    return codes;
}

}
