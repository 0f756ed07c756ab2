#include "light/BrightPart.h"

#include "light/Color.h"
#include "light/Distribution.h"

#include <opencv2/imgproc.hpp>

namespace {

struct Outline {
    float length = 0, upright = 0; // in steps of tone: steep edges count more
};

}

static Outline outlineOf(const cv::Mat& stops, const cv::Mat& bright)
{
    cv::Mat outline, smooth, across, down;
    cv::morphologyEx(bright, outline, cv::MORPH_GRADIENT, cv::Mat::ones(3, 3, CV_8U));
    cv::GaussianBlur(stops, smooth, {}, 1);
    cv::Sobel(smooth, across, CV_32F, 1, 0);
    cv::Sobel(smooth, down, CV_32F, 0, 1);
    Outline result;
    for (int i = 0; i < int(outline.total()); ++i) {
        if (!outline.data[i])
            continue;
        const float x = std::abs(across.ptr<float>()[i]), y = std::abs(down.ptr<float>()[i]);
        const float step = std::hypot(x, y);
        constexpr float slant = 0.176f; // up to 10 degrees
        result.length += step;
        result.upright += y < slant * x ? step : 0;
    }
    return result;
}

// Little of the bright part is left when it is thinned out where it doesn't lie together.
static float togetherness(const cv::Mat& bright)
{
    cv::Mat large;
    cv::morphologyEx(bright, large, cv::MORPH_OPEN, cv::Mat::ones(9, 9, CV_8U));
    return float(cv::mean(large)[0] / std::max(cv::mean(bright)[0], 1e-6));
}

static cv::Mat smallAndUpright(const cv::Mat& stops, int orientation)
{
    constexpr int longerSide = 400;
    const double scale = double(longerSide) / std::max(stops.cols, stops.rows);
    const cv::Size size(std::max(int(stops.cols * scale), 8), std::max(int(stops.rows * scale), 8));
    cv::Mat result;
    cv::resize(stops, result, size, 0, 0, cv::INTER_AREA);
    if (orientation > 4)
        result = result.t();
    if ((orientation - 1) & 2) // 3, 4, 7 and 8 are stored upside down
        cv::flip(result, result, 0);
    return result;
}

// Windows have upright edges, and the room is all around them. The sky between trees and rocks has
// edges in all directions or lies in pieces, and an open one fills most of the upper border.
BrightPart BrightPart::of(const cv::Mat& stops, int orientation, std::optional<float> lightValue)
{
    const cv::Mat small = smallAndUpright(stops, orientation);
    const Distribution tones(std::vector<float>(small.begin<float>(), small.end<float>()));
    const float middle = tones.quantile(0.5);
    const cv::Mat bright = small > (middle + tones.quantile(0.97)) / 2;
    const Outline outline = outlineOf(small, bright);
    const float upright = outline.upright / std::max(outline.length, 1e-6f);

    const cv::Mat top = bright.row(2), bottom = bright.row(bright.rows - 3); // borders may be black
    const float sky = float(cv::mean(top)[0] / 255), gap = float(cv::mean(top & bottom)[0] / 255);

    // Rooms are dim, so that less has to speak for their windows and more for a sky.
    constexpr float belowWhite = 2.5f; // what light meters take for the middle
    const float dim = lightValue ? smoothstep(11, 9, *lightValue + middle + belowWhite) : 0;
    return {smoothstep(0.27f, 0.35f, upright + 0.08f * dim) * smoothstep(0.55f, 0.4f, sky)
            * smoothstep(0.25f, 0.15f, gap) * smoothstep(0.35f, 0.55f, togetherness(bright)),
        smoothstep(0.4f, 0.55f, sky) * (1 - dim)};
}
