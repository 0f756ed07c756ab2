// Lets the lights of a picture shine into what is around them.

#include "Picture.h"

#include <opencv2/imgproc.hpp>

#include <iostream>

// The lights, spread over 2 % of the picture's longer side.
static cv::Mat glowOf(const cv::Mat& picture)
{
    constexpr double smallSide = 600, spread = 0.02, strength = 0.4;
    const double scale = smallSide / std::max(picture.cols, picture.rows);
    cv::Mat light;
    cv::resize(picture, light, {}, scale, scale, cv::INTER_AREA);
    light.convertTo(light, CV_32F, 1 / 65535.);
    cv::pow(light, 4, light); // hardly anything but lights
    light *= strength;
    cv::GaussianBlur(light, light, {}, smallSide * spread);
    light.convertTo(light, CV_16U, 65535);
    cv::Mat glow;
    cv::resize(light, glow, picture.size(), 0, 0, cv::INTER_LINEAR);
    return glow;
}

// Light added to light never becomes more than white.
static void shine(cv::Mat& picture, const cv::Mat& glow)
{
    cv::parallel_for_({0, picture.rows}, [&](const cv::Range& rows) {
        for (int y = rows.start; y < rows.end; ++y) {
            auto* value = picture.ptr<uint16_t>(y);
            const auto* added = glow.ptr<uint16_t>(y);
            for (int x = 0; x < 3 * picture.cols; ++x)
                value[x] += uint16_t(uint32_t(added[x]) * (65535u - value[x]) / 65535u);
        }
    });
}

int main(int argc, char** argv)
{
    try {
        Picture picture(argc > 1 ? argv[1] : "");
        shine(picture.pixels, glowOf(picture.pixels));
        return picture.save() ? 0 : 2;
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 2;
    }
}
