#include "effects/Effect.h"
#include "effects/Luma.h"

#include <opencv2/imgproc.hpp>

static float deviationOf(const EffectValues& values, const Place& place)
{
    return float(values["Radius"] / 10 * place.scale);
}

static int reachOfSharpen(const EffectValues& values, const Place& place)
{
    return std::max(1, int(std::ceil(3 * deviationOf(values, place))));
}

// Taken at whole pixels, a narrow bell has less than its variance. Small previews would look softer
// than the export.
static double deviationOfTaps(double deviation)
{
    const double variance = deviation * deviation;
    return deviation < 0.6 ? std::sqrt(-0.5 / std::log(variance / (2 - 2 * variance))) : deviation;
}

// Details grow, weak ones less since they are noise. The result stays near the values around it:
// edges become crisp without a white line beside them.
VECTORIZED static void sharpen(cv::Mat& luma, const cv::Mat& smooth, const cv::Mat& darkest,
    const cv::Mat& brightest, float amount)
{
    constexpr float noise = 0.006f, margin = 0.15f;
    for (int y = 0; y < luma.rows; ++y) {
        float* __restrict value = luma.ptr<float>(y);
        const float* __restrict around = smooth.ptr<float>(y);
        const float* __restrict low = darkest.ptr<float>(y);
        const float* __restrict high = brightest.ptr<float>(y);
        for (int x = 0; x < luma.cols; ++x) {
            const float detail = value[x] - around[x];
            const float square = detail * detail;
            const float crisp = value[x] + 2 * amount * detail * square / (square + noise * noise);
            const float room = margin * (high[x] - low[x]);
            value[x] = clamped(crisp, low[x] - room, high[x] + room);
        }
    }
}

static void applySharpen(const EffectValues& values, const Place& place, Tile& tile)
{
    const float deviation = deviationOf(values, place);
    if (deviation < 0.3f) // finer than a pixel
        return;

    cv::Mat luma = lumaOf(tile), smooth, darkest, brightest;
    const int side = 2 * reachOfSharpen(values, place) + 1;
    cv::GaussianBlur(luma, smooth, {side, side}, deviationOfTaps(deviation));
    cv::erode(luma, darkest, {});
    cv::dilate(luma, brightest, {});
    sharpen(luma, smooth, darkest, brightest, float(values["Amount"] / 100));
    setLuma(tile, luma);
}

static ParameterKind radius()
{
    ParameterKind parameter = range("Radius", 5, 30, 9);
    parameter.numberMultiplier = 0.1;
    parameter.numberFormat = "0.0";
    return parameter;
}

static const bool registered = registerEffect({
    .identifier = "VQRLSharpenEffect",
    .parameters = {slider("Amount"), radius()},
    .isNeutral = [](const EffectValues& values) { return values["Amount"] == 0; },
    .reach = reachOfSharpen,
    .apply = applySharpen,
});
