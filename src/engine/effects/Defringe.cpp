#include "effects/Defringe.h"

#include <opencv2/imgproc.hpp>

// Strength of a color beside its brightness, in 255 steps.
constexpr float colorSteps = 400;

// 1 for the purples and greens that lenses make, less for their neighbors.
static float likenessToRim(float hue)
{
    const auto within = [hue](float from, float to) {
        return smoothstep(from - 15, from, hue) * smoothstep(to + 15, to, hue);
    };
    return within(270, 340) + within(120, 170);
}

static float strengthOf(OKLab lab) { return colorSteps * lab.chroma() / std::max(lab.l, 0.01f); }

VECTORIZED static void measure(
    const Tile& tile, cv::Mat& stopsOfLight, cv::Mat& rims, cv::Mat& strengths)
{
    for (int y = 0; y < tile.height(); ++y) {
        const float *r = tile.row(0, y), *g = tile.row(1, y), *b = tile.row(2, y);
        float* __restrict light = stopsOfLight.ptr<float>(y);
        float* __restrict rim = rims.ptr<float>(y);
        uchar* __restrict strength = strengths.ptr<uchar>(y);
#pragma GCC ivdep
        for (int x = 0; x < tile.width(); ++x) {
            const Color color{r[x], g[x], b[x]};
            const OKLab lab = toOKLab(color);
            light[x] = stops(color);
            rim[x] = likenessToRim(lab.hue());
            strength[x] = uchar(int(clamped(strengthOf(lab), 0, 255)));
        }
    }
}

// Leaves only what lies at an edge of two stops, and tells whether that is anything.
VECTORIZED static bool keepEdges(cv::Mat& rims, const cv::Mat& darkest, const cv::Mat& brightest)
{
    int found = 0;
    for (int y = 0; y < rims.rows; ++y) {
        float* __restrict rim = rims.ptr<float>(y);
        const float *low = darkest.ptr<float>(y), *high = brightest.ptr<float>(y);
#pragma GCC ivdep
        for (int x = 0; x < rims.cols; ++x) {
            rim[x] *= smoothstep(1.5f, 2.5f, high[x] - low[x]);
            found |= rim[x] > 0;
        }
    }
    return found;
}

VECTORIZED static void weaken(Tile& tile, const cv::Mat& rims, const cv::Mat& usualStrengths)
{
    for (int y = 0; y < tile.height(); ++y) {
        float* __restrict r = tile.row(0, y);
        float* __restrict g = tile.row(1, y);
        float* __restrict b = tile.row(2, y);
        const float* rim = rims.ptr<float>(y);
        const uchar* usual = usualStrengths.ptr<uchar>(y);
#pragma GCC ivdep
        for (int x = 0; x < tile.width(); ++x) {
            const OKLab lab = toOKLab({r[x], g[x], b[x]});
            const float kept = std::min(usual[x] / std::max(strengthOf(lab), 1.f), 1.f);
            const float factor = mix(1, kept, rim[x]);
            const Color weak = fromOKLab({lab.l, lab.a * factor, lab.b * factor});
            r[x] = factor < 1 ? weak.r : r[x];
            g[x] = factor < 1 ? weak.g : g[x];
            b[x] = factor < 1 ? weak.b : b[x];
        }
    }
}

void defringe(Tile& tile, int radius)
{
    const cv::Size size(tile.width(), tile.height());
    cv::Mat light(size, CV_32F), rims(size, CV_32F), strengths(size, CV_8U);
    measure(tile, light, rims, strengths);
    const cv::Mat around(2 * radius + 1, 2 * radius + 1, CV_8U, cv::Scalar(1));
    cv::Mat darkest, brightest, usualStrengths;
    cv::erode(light, darkest, around);
    cv::dilate(light, brightest, around);
    if (!keepEdges(rims, darkest, brightest))
        return;
    cv::medianBlur(strengths, usualStrengths, 4 * radius + 1);
    weaken(tile, rims, usualStrengths);
}
