#include "effects/RadialCurve.h"

RadialCurve RadialCurve::fitted(const std::function<double(double radius)>& factor)
{
    constexpr int samples = 60;
    RadialCurve curve;
    const int count = int(curve.shares.size());
    cv::Mat powers(samples, count, CV_64F), factors(samples, 1, CV_64F), shares;
    for (int i = 0; i < samples; ++i) {
        const double radius = furthest * (i + 1) / samples;
        factors.at<double>(i) = factor(radius);
        for (int power = 0; power < count; ++power)
            powers.at<double>(i, power) = std::pow(radius, power);
    }
    cv::solve(powers, factors, shares, cv::DECOMP_SVD);
    for (int i = 0; i < count; ++i)
        curve.shares[i] = float(shares.at<double>(i));
    return curve;
}
