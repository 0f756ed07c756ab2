#include "light/SplineTaps.h"

#include "light/fast.h"
#include "light/mirrored.h"

#include <vector>

// Taps between two pixels are shared by both. That alone would smooth more than the distance says,
// so the weights are brought back to its variance.
SplineTaps::SplineTaps(float distance)
{
    const float spline[2] = {4 / 16.f, 1 / 16.f};
    float variance = 0;
    for (int i = 0; i < 2; ++i) {
        const float place = distance * (i + 1);
        const int whole = int(place);
        const float rest = place - whole;
        offset[i] = whole;
        weight[i] = spline[i] * (1 - rest);
        if (rest > 0) {
            pairs = 4;
            offset[i + 2] = whole + 1;
            weight[i + 2] = spline[i] * rest;
        }
        variance += 2 * spline[i] * (place * place + rest * (1 - rest));
    }
    for (float& share : weight) {
        share *= distance * distance / variance;
        center -= 2 * share;
    }
}

int SplineTaps::reach() const { return *std::max_element(offset.begin(), offset.end()); }

template <int pairs>
[[gnu::always_inline]] static inline void filterRow(const float* center,
    const std::array<const float*, 4>& before, const std::array<const float*, 4>& after,
    const SplineTaps& taps, float* __restrict out, int width)
{
    for (int x = 0; x < width; ++x) {
        float sum = taps.center * center[x];
        for (int i = 0; i < pairs; ++i)
            sum += taps.weight[i] * (before[i][x] + after[i][x]);
        out[x] = sum;
    }
}

static void mirrorEnds(float* row, int width, int margin)
{
    for (int i = 1; i <= margin; ++i) {
        row[-i] = row[mirrored(-i, width)];
        row[width - 1 + i] = row[mirrored(width - 1 + i, width)];
    }
}

template <int pairs>
[[gnu::always_inline]] static inline void takeApart(
    cv::Mat& plane, const SplineTaps& taps, cv::Mat& smoothed)
{
    const int width = plane.cols, height = plane.rows, reach = taps.reach();
    std::vector<float> buffer(width + 2 * reach);
    float* middle = buffer.data() + reach;
    const auto keepDetail = [&](int y) {
        float* __restrict detail = plane.ptr<float>(y);
        const float* __restrict smooth = smoothed.ptr<float>(y);
        for (int x = 0; x < width; ++x)
            detail[x] -= smooth[x];
    };

    for (int y = 0; y < height; ++y) {
        std::array<const float*, 4> before{}, after{};
        const auto row = [&](int at) { return plane.ptr<float>(mirrored(at, height)); };
        for (int i = 0; i < pairs; ++i) {
            before[i] = row(y - taps.offset[i]);
            after[i] = row(y + taps.offset[i]);
        }
        filterRow<pairs>(plane.ptr<float>(y), before, after, taps, middle, width);
        mirrorEnds(middle, width, reach);
        for (int i = 0; i < pairs; ++i) {
            before[i] = middle - taps.offset[i];
            after[i] = middle + taps.offset[i];
        }
        filterRow<pairs>(middle, before, after, taps, smoothed.ptr<float>(y), width);
        if (y > reach) // no later row looks back to it
            keepDetail(y - reach - 1);
    }
    for (int y = std::max(0, height - reach - 1); y < height; ++y)
        keepDetail(y);
}

VECTORIZED static void splitAtWholeDistance(
    cv::Mat& plane, const SplineTaps& taps, cv::Mat& smoothed)
{
    takeApart<2>(plane, taps, smoothed);
}
VECTORIZED static void splitBetweenPixels(cv::Mat& plane, const SplineTaps& taps, cv::Mat& smoothed)
{
    takeApart<4>(plane, taps, smoothed);
}

void splitBySpline(cv::Mat& plane, const SplineTaps& taps, cv::Mat& smoothed)
{
    (taps.pairs == 2 ? splitAtWholeDistance : splitBetweenPixels)(plane, taps, smoothed);
}
