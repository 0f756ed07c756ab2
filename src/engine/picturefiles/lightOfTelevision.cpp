#include "picturefiles/lightOfTelevision.h"

#include "pictures/converting.h"

#include <cmath>

double lightFromPQ(double value)
{
    constexpr double m1 = 2610 / 16384., m2 = 2523 / 32., c1 = 3424 / 4096., c2 = 2413 / 128.,
                     c3 = 2392 / 128.;
    const double root = std::pow(value, 1 / m2);
    return std::pow(std::max(root - c1, 0.) / (c2 - c3 * root), 1 / m1) * 10000 / 203;
}

double lightFromHLG(double value)
{
    constexpr double a = 0.17883277, b = 1 - 4 * a, white = 0.75;
    const double c = 0.5 - a * std::log(4 * a);
    const auto light
        = [&](double v) { return v <= 0.5 ? v * v / 3 : (std::exp((v - c) / a) + b) / 12; };
    return light(value) / light(white);
}

cv::Mat lightOfTelevision(const cv::Mat& pixels, double (*lightFrom)(double value))
{
    std::vector<float> table(65536);
    for (size_t i = 0; i < table.size(); ++i)
        table[i] = float(lightFrom(double(i) / 65535));

    const cv::Mat values = convertedPixels(pixels, {}, {}, 16);
    cv::Mat light(values.size(), CV_MAKETYPE(CV_32F, values.channels()));
    forEachStrip(values, [&](cv::Range rows) {
        for (int y = rows.start; y < rows.end; ++y) {
            const ushort* value = values.ptr<ushort>(y);
            float* result = light.ptr<float>(y);
            for (int i = 0; i < values.cols * values.channels(); ++i)
                result[i] = i % values.channels() < 3 ? table[value[i]] : float(value[i]) / 65535;
        }
    });
    return light;
}
