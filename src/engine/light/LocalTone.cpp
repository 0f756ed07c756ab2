#include "light/LocalTone.h"

#include "light/Pyramid.h"
#include "light/tone.h"

#include <tbb/blocked_range2d.h>
#include <tbb/parallel_for.h>

namespace {

// The picture is looked at from several tones. From each, detail is lifted by a bump that dies away
// from the tone: strength · d · exp(-d²/2σ²), d being the distance from it.
struct Look {
    float tone = 0, strength = 0, sharpness = 0; // -1/2σ² for fastExp2
    std::vector<cv::Mat> levels = {}; // at half, a quarter… of the size; full size is never kept

    float bump(float stops) const
    {
        const float d = stops - tone;
        return strength * d * fastExp2(sharpness * d * d);
    }
};

}

static std::vector<cv::Mat> smallerLevels(cv::Size size)
{
    std::vector<cv::Mat> levels;
    for (int shorter = std::min(size.width, size.height); shorter > 4; shorter /= 2) {
        size = {(size.width + 1) / 2, (size.height + 1) / 2};
        levels.emplace_back(size, CV_32FC1);
    }
    return levels;
}

VECTORIZED static void halveRows(const cv::Mat& from, cv::Mat& to, int begin, int end)
{
    RowHalver halver(from.size());
    const auto copy = [&](int y, float* row) { std::copy_n(from.ptr<float>(y), from.cols, row); };
    for (int y = begin; y < end; ++y)
        halver.halve(y, copy, to.ptr<float>(y));
}

VECTORIZED static void halveBumps(const cv::Mat& stops, Look& look, int begin, int end)
{
    RowHalver halver(stops.size());
    const Look from{look.tone, look.strength, look.sharpness};
    const auto write = [&](int y, float* __restrict row) {
        const float* in = stops.ptr<float>(y);
#pragma GCC ivdep
        for (int x = 0; x < stops.cols; ++x)
            row[x] = from.bump(in[x]);
    };
    for (int y = begin; y < end; ++y)
        halver.halve(y, write, look.levels[0].ptr<float>(y));
}

// Calls work(plane, first row, end) for parts of planes on all cores.
template <class F> static void forParts(int planes, int rows, F work)
{
    tbb::parallel_for(tbb::blocked_range2d<int>(0, planes, 1, 0, rows, 32), [&](const auto& part) {
        for (int i = part.rows().begin(); i < part.rows().end(); ++i)
            work(i, part.cols().begin(), part.cols().end());
    });
}

static void fillLevels(const cv::Mat& stops, std::vector<cv::Mat>& tones, std::vector<Look>& looks)
{
    for (size_t level = 0; level < tones.size(); ++level)
        forParts(looks.size() + 1, tones[level].rows, [&](int i, int begin, int end) {
            if (i == int(looks.size()))
                halveRows(level ? tones[level - 1] : stops, tones[level], begin, end);
            else if (level == 0)
                halveBumps(stops, looks[i], begin, end);
            else
                halveRows(looks[i].levels[level - 1], looks[i].levels[level], begin, end);
        });
}

// Adds the detail of one level, as seen from the two tones nearest to each pixel, to what the
// smaller levels gave.
VECTORIZED static void addDetail(const cv::Mat& tones, const std::vector<Look>& looks, float step,
    int level, const cv::Mat& smaller, cv::Mat& sum, int begin, int end)
{
    const int width = tones.cols;
    RowDoubler doubler(width);
    std::vector<float> nothing(width + 1);
    for (int y = begin; y < end; ++y) {
        const float* __restrict tone = tones.ptr<float>(y);
        float* __restrict out = sum.ptr<float>(y);
        std::copy_n(smaller.empty() ? nothing.data() : doubler.doubled(smaller, y), width, out);
        float darkest = tone[0], brightest = tone[0];
        for (int x = 0; x < width; ++x) {
            darkest = std::min(darkest, tone[x]);
            brightest = std::max(brightest, tone[x]);
        }
        for (const Look& look : looks) {
            if (look.tone < darkest - step || look.tone > brightest + step)
                continue;
            const float* __restrict coarse
                = smaller.empty() ? nothing.data() : doubler.doubled(look.levels[level], y);
            const Look from{look.tone, look.strength, look.sharpness};
            const auto share
                = [&](float t) { return std::max(1 - std::abs(t - from.tone) / step, 0.f); };
            if (level == 0) {
#pragma GCC ivdep
                for (int x = 0; x < width; ++x)
                    out[x] += share(tone[x]) * (from.bump(tone[x]) - coarse[x]);
                continue;
            }
            const float* __restrict fine = look.levels[level - 1].ptr<float>(y);
#pragma GCC ivdep
            for (int x = 0; x < width; ++x)
                out[x] += share(tone[x]) * (fine[x] - coarse[x]);
        }
    }
}

cv::Mat localDetail(const cv::Mat& stops, float width, const std::function<float(float)>& strength)
{
    double darkest = 0, brightest = 0;
    cv::minMaxLoc(stops, &darkest, &brightest);
    const int count = std::max(6, int(std::ceil((brightest - darkest) / (0.8 * width))) + 1);
    const float step = (brightest - darkest) / (count - 1);
    std::vector<Look> looks;
    for (int i = 0; i < count && step > 1e-6f; ++i) {
        const float tone = darkest + i * step;
        if (const float s = strength(tone); std::abs(s) > 1e-4f)
            looks.push_back({tone, s, -0.5f * 1.44269504f / (width * width)});
    }
    if (looks.empty())
        return cv::Mat::zeros(stops.size(), CV_32FC1);

    std::vector<cv::Mat> tones = smallerLevels(stops.size());
    for (Look& look : looks)
        look.levels = smallerLevels(stops.size());
    fillLevels(stops, tones, looks);

    cv::Mat sum;
    for (int level = tones.size(); level >= 0; --level) {
        const cv::Mat& here = level ? tones[level - 1] : stops;
        const cv::Mat smaller = std::exchange(sum, cv::Mat(here.size(), CV_32FC1));
        forParts(1, here.rows, [&](int, int begin, int end) {
            addDetail(here, looks, step, level, smaller, sum, begin, end);
        });
    }
    return sum;
}

// The curve at every pixel, read from a table.
VECTORIZED static void addCurve(const cv::Mat& stops, const std::vector<float>& table,
    float darkest, float perStop, cv::Mat& to)
{
    const int last = table.size() - 2;
    for (int y = 0; y < stops.rows; ++y) {
        const float* in = stops.ptr<float>(y);
        float* __restrict out = to.ptr<float>(y);
        for (int x = 0; x < stops.cols; ++x) {
            const float place = (in[x] - darkest) * perStop;
            const int i = std::min(std::max(int(place), 0), last);
            out[x] += table[i] + (table[i + 1] - table[i]) * (place - i);
        }
    }
}

LocalTone LocalTone::highlightsAndShadows(float highlights, float shadows, float compression)
{
    const float high = highlights * (highlights < 0 ? 1.5f : 0.8f);
    const float low = shadows * (shadows > 0 ? 1.7f : 1.4f);
    const auto curve = [=](float x) {
        const float moved = x + high * smoothstep(-2.2f, 0.8f, x)
            + low * smoothstep(-1.8f, -5, x) * (1 - 0.9f * smoothstep(-5, -8.5f, x));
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
            * (1 - 0.6f * smoothstep(0, 2.5f, x));
    };
    return {[](float x) { return x; }, detail, 0.7f};
}

cv::Mat LocalTone::appliedTo(const cv::Mat& stops) const
{
    constexpr float near = 0.05f;
    cv::Mat result = localDetail(stops, width, [&](float tone) {
        const float slope = (curve(tone + near) - curve(tone - near)) / (2 * near);
        return std::min(detail(tone), 3 * slope) - slope;
    });
    double darkest = 0, brightest = 0;
    cv::minMaxLoc(stops, &darkest, &brightest);
    constexpr int steps = 2048;
    std::vector<float> table(steps + 1);
    const float range = std::max(brightest - darkest, 1e-3);
    for (int i = 0; i <= steps; ++i)
        table[i] = curve(darkest + range * i / steps);
    addCurve(stops, table, darkest, steps / range, result);
    return result;
}

GuidedGain LocalTone::gainFor(const Tile& map) const
{
    const cv::Mat stops = stopsOf(map);
    return GuidedGain(stops, appliedTo(stops) - stops);
}

VECTORIZED static void readStops(const Tile& map, cv::Mat& to, int begin, int end)
{
    for (int y = begin; y < end; ++y) {
        const float *r = map.row(0, y), *g = map.row(1, y), *b = map.row(2, y);
        float* __restrict out = to.ptr<float>(y);
#pragma GCC ivdep
        for (int x = 0; x < to.cols; ++x)
            out[x] = displayStops({r[x], g[x], b[x]});
    }
}

cv::Mat stopsOf(const Tile& map)
{
    cv::Mat result(map.height(), map.width(), CV_32FC1);
    forParts(1, result.rows, [&](int, int begin, int end) { readStops(map, result, begin, end); });
    return result;
}
