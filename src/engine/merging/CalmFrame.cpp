#include "merging/CalmFrame.h"

#include "light/fast.h"
#include "merging/filteredInRows.h"

#include <opencv2/imgproc.hpp>

static float brightestOf(const float* value) { return std::max({value[0], value[1], value[2]}); }

// What is negative belongs to no frame, and its surroundings stay as they are.
static float darknessOf(const float* own, const float* around)
{
    if (own[0] < 0 || around[0] < 0)
        return 0;
    return smoothstep(0.3f, 0.15f, std::max(brightestOf(own), brightestOf(around)));
}

static cv::Mat medianOf(const cv::Mat& values)
{
    constexpr int size = 5, reach = size / 2, one = 32767;
    cv::Mat result(values.size(), values.type());
    forRows(values.rows, [&](int begin, int end) {
        const int first = std::max(begin - reach, 0), last = std::min(end + reach, values.rows);
        cv::Mat part; // of short numbers, which are sorted twice as fast
        values.rowRange(first, last).convertTo(part, CV_16S, one);
        cv::medianBlur(part, part, size);
        part.rowRange(begin - first, end - first)
            .convertTo(result.rowRange(begin, end), CV_32F, 1. / one);
    });
    return result;
}

CalmFrame calmFrame(const cv::Mat& values, int reduction)
{
    const float usualNoise = 4 / 255.f / reduction;
    CalmFrame calm{
        medianOf(values), cv::Mat(values.size(), CV_32FC1), cv::Mat(values.size(), CV_32FC1)};
    const auto forPixels = [&](auto work) {
        forPlaces(values.size(), [&](int place) {
            work(values.ptr<float>() + 3 * place, calm.values.ptr<float>() + 3 * place,
                calm.detail.ptr<float>()[place], calm.noise.ptr<float>()[place]);
        });
    };
    forPixels([](const float* own, const float* around, float& detail, float&) {
        const float differences[] = {std::abs(own[0] - around[0]), std::abs(own[1] - around[1]),
            std::abs(own[2] - around[2])};
        detail = brightestOf(differences);
    });
    calm.detail = filteredInRows(calm.detail, [](const cv::Mat& from, cv::Mat& to) {
        cv::blur(from, to, {7, 7});
    });
    forPixels([=](const float* own, float* around, float& detail, float& noise) {
        const float darkness = darknessOf(own, around);
        for (int i = 0; i < 3; ++i)
            around[i] = mix(own[i], around[i], darkness);
        noise = mix(usualNoise, std::min(1 / 255.f + detail, usualNoise), darkness);
    });
    return calm;
}

float evenDark(const CalmFrame& frame, const CalmFrame& other, int place)
{
    return smoothstep(0.4f, 0.25f, brightestOf(frame.values.ptr<float>() + 3 * place))
        * smoothstep(0.03f, 0.012f, other.detail.ptr<float>()[place]);
}
