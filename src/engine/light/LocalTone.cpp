#include "light/LocalTone.h"

#include "light/forRows.h"
#include "light/tone.h"

LocalTone LocalTone::highlightsAndShadows(float highlights, float shadows, float compression)
{
    const float high = highlights * (highlights < 0 ? 1.4f : 1.f);
    const float low = shadows * (shadows > 0 ? 1.9f : 1.5f);
    const auto curve = [=](float x) {
        const float moved = x + high * smoothstep(-3, 0, x)
            + low * smoothstep(-1.8f, -6, x) * (1 - 0.9f * smoothstep(-6.5f, -9.5f, x));
        return -2 + (1 - 0.45f * compression) * (moved + 2);
    };
    return {curve, [=](float) { return 1 + 0.35f * compression; }};
}

LocalTone LocalTone::structure(float amount)
{
    const float strength = amount * (amount > 0 ? 0.9f : 0.8f);
    const auto detail = [=](float x) { // noise in the dark and light around lamps stay calm
        return 1
            + strength * (0.25f + 0.75f * smoothstep(-8, -5, x))
            * (1 - 0.6f * smoothstep(-1, 0, x));
    };
    return {[](float x) { return x; }, detail, 0.7f};
}

namespace {

// A curve between two tones as a table, with straight lines between its entries.
struct CurveTable {
    std::vector<float> tones;
    float first = 0, perStop = 0;

    CurveTable(const std::function<float(float)>& curve, float from, float to)
        : tones(2049)
        , first(from)
        , perStop((tones.size() - 1) / std::max(to - from, 1e-3f))
    {
        for (size_t i = 0; i < tones.size(); ++i)
            tones[i] = curve(first + i / perStop);
    }
};

}

VECTORIZED static void addCurve(
    const cv::Mat& stops, const CurveTable& curve, cv::Mat& sum, int begin, int end)
{
    const float *table = curve.tones.data(), first = curve.first, perStop = curve.perStop;
    const int last = curve.tones.size() - 2;
    for (int y = begin; y < end; ++y) {
        const float* in = stops.ptr<float>(y);
        float* __restrict out = sum.ptr<float>(y);
#pragma GCC ivdep
        for (int x = 0; x < stops.cols; ++x) {
            const float place = (in[x] - first) * perStop;
            const int i = std::min(std::max(int(place), 0), last);
            out[x] += mix(table[i], table[i + 1], place - i);
        }
    }
}

cv::Mat LocalTone::gainOf(const cv::Mat& stops) const
{
    cv::Mat sum = localDetail(stops, width, [this](float tone) {
        constexpr float near = 0.05f;
        const float slope = (curve(tone + near) - curve(tone - near)) / (2 * near);
        return std::min(detail(tone), 3 * slope) - slope;
    });
    const auto [darkest, brightest] = rangeOf(stops);
    const CurveTable table([this](float tone) { return curve(tone) - tone; }, darkest, brightest);
    forRows(stops.rows, [&](int begin, int end) { addCurve(stops, table, sum, begin, end); });
    return sum;
}

GuidedGain LocalTone::gainFor(const Tile& map) const
{
    const cv::Mat stops = stopsOf(map);
    return GuidedGain(stops, gainOf(stops));
}

VECTORIZED static void readStops(const Tile& map, cv::Mat& to, int begin, int end)
{
    for (int y = begin; y < end; ++y) {
        const float *r = map.row(0, y), *g = map.row(1, y), *b = map.row(2, y);
        float* __restrict out = to.ptr<float>(y);
#pragma GCC ivdep
        for (int x = 0; x < to.cols; ++x)
            out[x] = stops(decoded({r[x], g[x], b[x]}));
    }
}

cv::Mat stopsOf(const Tile& map)
{
    cv::Mat result(map.height(), map.width(), CV_32FC1);
    forRows(result.rows, [&](int begin, int end) { readStops(map, result, begin, end); });
    return result;
}

VECTORIZED ToneRange rangeOf(const cv::Mat& stops)
{
    std::vector<float> darkest(stops.ptr<float>(), stops.ptr<float>() + stops.cols); // of columns
    std::vector<float> brightest = darkest;
    float* __restrict low = darkest.data(), * __restrict high = brightest.data();
    for (int y = 1; y < stops.rows; ++y) {
        const float* row = stops.ptr<float>(y);
#pragma GCC ivdep
        for (int x = 0; x < stops.cols; ++x) {
            low[x] = std::min(low[x], row[x]);
            high[x] = std::max(high[x], row[x]);
        }
    }
    return {*std::ranges::min_element(darkest), *std::ranges::max_element(brightest)};
}
