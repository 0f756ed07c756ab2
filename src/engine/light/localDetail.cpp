#include "light/LocalTone.h"

#include "light/Pyramid.h"
#include "light/forRows.h"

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

VECTORIZED static void halveRows(const cv::Mat& from, cv::Mat& to)
{
    RowHalver halver(from.size());
    const auto copy = [&](int y, float* row) { std::copy_n(from.ptr<float>(y), from.cols, row); };
    for (int y = 0; y < to.rows; ++y)
        halver.halve(y, copy, to.ptr<float>(y));
}

VECTORIZED static void halveBumps(const cv::Mat& stops, Look& look)
{
    RowHalver halver(stops.size());
    const Look from{look.tone, look.strength, look.sharpness};
    const auto write = [&](int y, float* __restrict row) {
        const float* in = stops.ptr<float>(y);
#pragma GCC ivdep
        for (int x = 0; x < stops.cols; ++x)
            row[x] = from.bump(in[x]);
    };
    cv::Mat& to = look.levels[0];
    for (int y = 0; y < to.rows; ++y)
        halver.halve(y, write, to.ptr<float>(y));
}

// Each plane on one core: at every level the cores would wait for each other.
static void fillLevels(const cv::Mat& stops, std::vector<cv::Mat>& tones, std::vector<Look>& looks)
{
    if (tones.empty())
        return;
    tbb::parallel_for(size_t(0), looks.size() + 1, [&](size_t i) {
        std::vector<cv::Mat>& levels = i == looks.size() ? tones : looks[i].levels;
        if (i == looks.size())
            halveRows(stops, levels[0]);
        else
            halveBumps(stops, looks[i]);
        for (size_t level = 1; level < levels.size(); ++level)
            halveRows(levels[level - 1], levels[level]);
    });
}

// Adds a row of one look to the pixels whose tones are near to it. At full size fine is null: there
// the bumps are computed.
[[gnu::always_inline]] static inline void addRow(const Look& look, float step, int width,
    const float* tone, const float* fine, const float* coarse, float* __restrict sum)
{
    const Look from{look.tone, look.strength, look.sharpness};
    const auto share = [=](float t) { return std::max(1 - std::abs(t - from.tone) / step, 0.f); };
    if (fine) {
#pragma GCC ivdep
        for (int x = 0; x < width; ++x)
            sum[x] += share(tone[x]) * (fine[x] - coarse[x]);
    } else {
#pragma GCC ivdep
        for (int x = 0; x < width; ++x)
            sum[x] += share(tone[x]) * (from.bump(tone[x]) - coarse[x]);
    }
}

// Adds the detail of one level, as the looks from the two tones nearest to each pixel show it, to
// what the smaller levels gave.
VECTORIZED static void addDetail(const cv::Mat& tones, const std::vector<Look>& looks, float step,
    int level, const cv::Mat& smaller, cv::Mat& sum, int begin, int end)
{
    const int width = tones.cols;
    RowDoubler doubler(width);
    const std::vector<float> nothing(width);
    for (int y = begin; y < end; ++y) {
        const float* tone = tones.ptr<float>(y);
        float* out = sum.ptr<float>(y);
        std::copy_n(smaller.empty() ? nothing.data() : doubler.doubled(smaller, y), width, out);
        const auto [darkest, brightest] = std::minmax_element(tone, tone + width);
        for (const Look& look : looks) {
            if (look.tone < *darkest - step || look.tone > *brightest + step)
                continue;
            const float* fine = level ? look.levels[level - 1].ptr<float>(y) : nullptr;
            const float* coarse
                = smaller.empty() ? nothing.data() : doubler.doubled(look.levels[level], y);
            addRow(look, step, width, tone, fine, coarse, out);
        }
    }
}

cv::Mat localDetail(const cv::Mat& stops, float width, const std::function<float(float)>& strength)
{
    const auto [darkest, brightest] = rangeOf(stops);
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
        forRows(here.rows, [&](int begin, int end) {
            addDetail(here, looks, step, level, smaller, sum, begin, end);
        });
    }
    return sum;
}
