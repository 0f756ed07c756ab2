#include "merging/pixelWeights.h"

#include <opencv2/imgproc.hpp>

static VECTORIZED float findFullness(const float* r, const float* g, const float* b,
    Color inverseClipping, float* __restrict out, int count)
{
    int most = 0; // bits of floats have the same order, and take turns in vector instructions
    for (int x = 0; x < count; ++x) {
        out[x] = largest(Color{r[x], g[x], b[x]} * inverseClipping);
        most = std::max(most, std::bit_cast<int>(out[x]));
    }
    return std::bit_cast<float>(most);
}

static VECTORIZED void raise(float* __restrict fullness, const float* nearby, int count)
{
    for (int x = 0; x < count; ++x)
        fullness[x] = mix(fullness[x], nearby[x], smoothstep(0.45f, 0.75f, fullness[x]));
}

Fullness fullnessOf(const Tile& values, Color inverseClipping)
{
    cv::Mat fullness(values.height(), values.width(), CV_32FC1);
    float most = 0;
    for (int y = 0; y < values.height(); ++y)
        most = std::max(most,
            findFullness(values.row(0, y), values.row(1, y), values.row(2, y), inverseClipping,
                fullness.ptr<float>(y), values.width()));
    if (most < nearlyFull)
        return {fullness, most};
    cv::Mat nearby;
    cv::dilate(fullness, nearby, {});
    cv::GaussianBlur(nearby, nearby, {3, 3}, 0);
    for (int y = 0; y < values.height(); ++y)
        raise(fullness.ptr<float>(y), nearby.ptr<float>(y), values.width());
    return {fullness, most};
}

static VECTORIZED void findDetail(const float* highest, float* __restrict lowest, int count)
{
    for (int x = 0; x < count; ++x)
        lowest[x] = smoothstep(0.1f, 0.25f, highest[x] - lowest[x]);
}

// Fine detail hides noise, and moving a frame costs most of it.
static cv::Mat detailOf(const cv::Mat& fullness)
{
    cv::Mat highest, lowest;
    cv::dilate(fullness, highest, {});
    cv::erode(fullness, lowest, {});
    for (int y = 0; y < fullness.rows; ++y)
        findDetail(highest.ptr<float>(y), lowest.ptr<float>(y), fullness.cols);
    return lowest;
}

static VECTORIZED void findBrightest(
    const float* r, const float* g, const float* b, float* brightest, int count)
{
    for (int x = 0; x < count; ++x)
        brightest[x] = largest(Color{r[x], g[x], b[x]});
}

static VECTORIZED void findPreference(const float* r, const float* g, const float* b,
    const float* light, float advantage, float* __restrict detail, int count)
{
#pragma GCC ivdep
    for (int x = 0; x < count; ++x) {
        const Color value{r[x], g[x], b[x]};
        // Files halve their colors: beside a colored lamp the weaker ones are lost.
        const float colorsLeft = clamped(10 * smallest(value) / (largest(value) + 0.001f));
        detail[x] = 1
            + advantage * colorsLeft * std::max(smoothstep(0.01f, 0.06f, light[x]), 10 * detail[x]);
    }
}

cv::Mat preferenceOf(const MergeFrame& frame, const Tile& values, const cv::Mat& fullness)
{
    cv::Mat preference = detailOf(fullness);
    const int width = values.width();
    std::vector<float> brightest(width), light(width);
    for (int y = 0; y < values.height(); ++y) {
        const float *r = values.row(0, y), *g = values.row(1, y), *b = values.row(2, y);
        findBrightest(r, g, b, brightest.data(), width);
        frame.curve->findLight(brightest.data(), light.data(), width);
        findPreference(r, g, b, light.data(), frame.advantage, preference.ptr<float>(y), width);
    }
    return preference;
}

static VECTORIZED void findWhite(const float* r, const float* g, const float* b,
    Color inverseClipping, float* __restrict out, int count)
{
    for (int x = 0; x < count; ++x)
        out[x] = smallest(Color{r[x], g[x], b[x]} * inverseClipping);
}

static VECTORIZED void smoothsteps(float from, float to, const cv::Mat& values, cv::Mat& out)
{
    for (int y = 0; y < values.rows; ++y)
        for (int x = 0; x < values.cols; ++x)
            out.ptr<float>(y)[x] = smoothstep(from, to, values.ptr<float>(y)[x]);
}

cv::Mat glareOf(const Tile& values, Color inverseClipping)
{
    cv::Mat white(values.height(), values.width(), CV_32FC1);
    for (int y = 0; y < values.height(); ++y)
        findWhite(values.row(0, y), values.row(1, y), values.row(2, y), inverseClipping,
            white.ptr<float>(y), values.width());
    cv::Mat glare(white.size(), CV_32FC1);
    smoothsteps(0.985f, 1, white, glare);
    cv::blur(glare, glare, {5, 5});
    smoothsteps(0.955f, 0.985f, white, white); // its surroundings stay as they are
    return 2 * glare.mul(white);
}
