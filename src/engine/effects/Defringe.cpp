#include "effects/Defringe.h"

#include <opencv2/imgproc.hpp>

// Strength of a color beside its brightness, in 255 steps.
constexpr float steps = 400;

VECTORIZED static void measure(Tile& tile, cv::Mat& stopsOfLight, cv::Mat& strengths)
{
    for (int y = 0; y < tile.height(); ++y) {
        const float *r = tile.row(0, y), *g = tile.row(1, y), *b = tile.row(2, y);
        float* __restrict light = stopsOfLight.ptr<float>(y);
        uchar* __restrict strength = strengths.ptr<uchar>(y);
#pragma GCC ivdep
        for (int x = 0; x < tile.width(); ++x) {
            const Color color{r[x], g[x], b[x]};
            const OKLab lab = toOKLab(color);
            light[x] = stops(color);
            strength[x]
                = uchar(int(clamped(steps * lab.chroma() / std::max(lab.l, 0.01f), 0, 255)));
        }
    }
}

// 1 for the purples and greens that lenses make, less for their neighbors.
static float likenessToRim(float hue)
{
    const auto within = [hue](float from, float to) {
        return smoothstep(from - 15, from, hue) * smoothstep(to + 15, to, hue);
    };
    return within(270, 340) + within(120, 170);
}

VECTORIZED static void weaken(
    Tile& tile, const cv::Mat& darkest, const cv::Mat& brightest, const cv::Mat& strengths)
{
    for (int y = 0; y < tile.height(); ++y) {
        float* __restrict r = tile.row(0, y);
        float* __restrict g = tile.row(1, y);
        float* __restrict b = tile.row(2, y);
        const float *low = darkest.ptr<float>(y), *high = brightest.ptr<float>(y);
        const uchar* usual = strengths.ptr<uchar>(y);
#pragma GCC ivdep
        for (int x = 0; x < tile.width(); ++x) {
            const OKLab lab = toOKLab({r[x], g[x], b[x]});
            const float rim = smoothstep(1.5f, 2.5f, high[x] - low[x]) * likenessToRim(lab.hue());
            const float strength = steps * lab.chroma() / std::max(lab.l, 0.01f);
            const float factor = mix(1, std::min(usual[x] / std::max(strength, 1.f), 1.f), rim);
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
    cv::Mat light(size, CV_32F), strengths(size, CV_8U), darkest, brightest, usual;
    measure(tile, light, strengths);
    const cv::Mat around(2 * radius + 1, 2 * radius + 1, CV_8U, cv::Scalar(1));
    cv::erode(light, darkest, around);
    cv::dilate(light, brightest, around);
    cv::medianBlur(strengths, usual, 4 * radius + 1);
    weaken(tile, darkest, brightest, usual);
}
