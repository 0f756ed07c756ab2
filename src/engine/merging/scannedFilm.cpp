#include "merging/scannedFilm.h"

#include "light/Distribution.h"

#include <opencv2/imgproc.hpp>

void removeMargins(cv::Mat& reducedFrame)
{
    const int right = reducedFrame.cols - 1, bottom = reducedFrame.rows - 1;
    for (const cv::Point corner : {cv::Point(0, 0), {right, 0}, {0, bottom}, {right, bottom}}) {
        const cv::Vec3f color = reducedFrame.at<cv::Vec3f>(corner);
        const auto [least, most] = std::minmax({color[0], color[1], color[2]});
        const cv::Scalar nearly = cv::Scalar::all(0.03);
        if (least >= 0 && least < 0.02f && most > 0.98f)
            cv::floodFill(reducedFrame, corner, cv::Scalar::all(-1000), nullptr, nearly, nearly,
                4 | cv::FLOODFILL_FIXED_RANGE);
    }
}

float blackOf(const cv::Mat& darkestFrame)
{
    std::vector<float> values;
    for (size_t i = 0; i < 3 * darkestFrame.total(); i += 151)
        values.push_back(clamped(darkestFrame.ptr<float>()[i]));
    const Distribution distribution(values);
    const float black = distribution.quantile(0.5);
    const bool isFlat = distribution.quantile(0.7) < distribution.quantile(0.2) + 0.02f;
    return isFlat && black < 0.1f ? black : 0;
}

LightCurve withoutBlack(const LightCurve& curve, float black)
{
    if (black <= 0)
        return curve;
    const float light = curve(black);
    return LightCurve::fromFunction(
        [&](float value) { return std::max(curve(value) - light, 0.f) / (1 - light); });
}
