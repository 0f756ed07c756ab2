#include "light/Wavelets.h"

#include "light/fast.h"

#include <opencv2/core/utility.hpp>

#include <array>
#include <vector>

static constexpr float smallestDistance = 0.3f; // a finer level has no effect on the pixels
static constexpr float largestDistance = 4; // from here on, half the size shows the same

// A filter that is alike on both sides: the center, and pairs of pixels at some distance from it.
struct Taps {
    float center = 1;
    int pairs = 2; // 2 for whole distances, else 4
    std::array<int, 4> offset{};
    std::array<float, 4> weight{};

    int reach() const { return *std::max_element(offset.begin(), offset.end()); }
};

// Taps between two pixels are shared by both. That alone would smooth more than the distance says,
// so the weights are brought back to its variance.
static Taps tapsAt(float distance)
{
    Taps taps;
    const float spline[2] = {4 / 16.f, 1 / 16.f};
    float variance = 0;
    for (int i = 0; i < 2; ++i) {
        const float place = distance * (i + 1);
        const int whole = int(place);
        const float rest = place - whole;
        taps.offset[i] = whole;
        taps.weight[i] = spline[i] * (1 - rest);
        if (rest > 0) {
            taps.pairs = 4;
            taps.offset[i + 2] = whole + 1;
            taps.weight[i + 2] = spline[i] * rest;
        }
        variance += 2 * spline[i] * (place * place + rest * (1 - rest));
    }
    for (float& weight : taps.weight) {
        weight *= distance * distance / variance;
        taps.center -= 2 * weight;
    }
    return taps;
}

template <int pairs>
[[gnu::always_inline]] static inline void filterRow(const float* center,
    const std::array<const float*, 4>& before, const std::array<const float*, 4>& after,
    const Taps& taps, float* __restrict out, int width)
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
        row[-i] = row[cv::borderInterpolate(-i, width, cv::BORDER_REFLECT_101)];
        row[width - 1 + i]
            = row[cv::borderInterpolate(width - 1 + i, width, cv::BORDER_REFLECT_101)];
    }
}

template <int pairs>
[[gnu::always_inline]] static inline void takeApart(
    cv::Mat& plane, const Taps& taps, cv::Mat& smoothed)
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
        const auto row = [&](int at) {
            return plane.ptr<float>(cv::borderInterpolate(at, height, cv::BORDER_REFLECT_101));
        };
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

// The plane keeps its detail only.
VECTORIZED static void splitAtWholeDistance(cv::Mat& plane, const Taps& taps, cv::Mat& smoothed)
{
    takeApart<2>(plane, taps, smoothed);
}
VECTORIZED static void splitBetweenPixels(cv::Mat& plane, const Taps& taps, cv::Mat& smoothed)
{
    takeApart<4>(plane, taps, smoothed);
}

VECTORIZED static void add(const cv::Mat& smoothed, cv::Mat& plane)
{
    for (int y = 0; y < plane.rows; ++y) {
        float* __restrict sum = plane.ptr<float>(y);
        const float* __restrict smooth = smoothed.ptr<float>(y);
        for (int x = 0; x < plane.cols; ++x)
            sum[x] += smooth[x];
    }
}

// Every second pixel, beginning with start.
VECTORIZED static cv::Mat halved(const cv::Mat& plane, QPoint start)
{
    cv::Mat half((plane.rows - start.y() + 1) / 2, (plane.cols - start.x() + 1) / 2, CV_32FC1);
    for (int y = 0; y < half.rows; ++y) {
        float* __restrict to = half.ptr<float>(y);
        const float* __restrict from = plane.ptr<float>(start.y() + 2 * y) + start.x();
        for (int x = 0; x < half.cols; ++x)
            to[x] = from[2 * x];
    }
    return half;
}

// Adds the halved plane at full size; pixels between its own are cubic.
VECTORIZED static void addDoubled(const cv::Mat& half, QPoint start, cv::Mat& plane)
{
    const int width = half.cols;
    std::vector<float> buffer(width + 4);
    float* row = buffer.data() + 2;
    for (int y = 0; y < plane.rows; ++y) {
        const int above = (y - start.y() + 2) / 2 - 1;
        const auto rowAt
            = [&](int at) { return half.ptr<float>(std::clamp(at, 0, half.rows - 1)); };
        const float *a = rowAt(above - 1), *b = rowAt(above), *c = rowAt(above + 1),
                    *d = rowAt(above + 2);
        const bool isBetween = (y - start.y()) % 2;
        const float outer = isBetween ? -1 / 16.f : 0, near = isBetween ? 9 / 16.f : 1,
                    next = isBetween ? 9 / 16.f : 0;
        for (int x = 0; x < width; ++x)
            row[x] = outer * (a[x] + d[x]) + near * b[x] + next * c[x];
        row[-2] = row[-1] = row[0];
        row[width] = row[width + 1] = row[width - 1];

        float* __restrict to = plane.ptr<float>(y) + start.x();
        if (start.x() == 1)
            to[-1] += row[0];
        const int whole = (plane.cols - start.x()) / 2;
        for (int x = 0; x < whole; ++x) {
            to[2 * x] += row[x];
            to[2 * x + 1]
                += 9 / 16.f * (row[x] + row[x + 1]) - 1 / 16.f * (row[x - 1] + row[x + 2]);
        }
        if (whole < width)
            to[2 * whole] += row[whole];
    }
}

namespace {
struct Step {
    WaveletLevel level;
    Taps taps;
    bool isHalved = false; // against the step before
};
}

// The filter along one direction after all steps so far, for the noise that it leaves.
static std::vector<double> filteredOnce(const std::vector<double>& line, const Taps& taps, int step)
{
    const int reach = taps.reach() * step;
    std::vector<double> wider(line.size() + 2 * reach);
    for (size_t i = 0; i < line.size(); ++i) {
        wider[i + reach] += taps.center * line[i];
        for (int pair = 0; pair < taps.pairs; ++pair) {
            wider[i + reach - taps.offset[pair] * step] += taps.weight[pair] * line[i];
            wider[i + reach + taps.offset[pair] * step] += taps.weight[pair] * line[i];
        }
    }
    return wider;
}

static double product(const std::vector<double>& narrow, const std::vector<double>& wide)
{
    const size_t shift = (wide.size() - narrow.size()) / 2;
    double sum = 0;
    for (size_t i = 0; i < narrow.size(); ++i)
        sum += narrow[i] * wide[i + shift];
    return sum;
}

static std::vector<Step> stepsFor(int levels, double scale)
{
    std::vector<Step> steps;
    std::vector<double> before{1};
    double variance = 0; // of the smoothing by the levels that are left out too
    int size = 1; // pixels of the planes in one of the halved ones
    for (int level = 0; level < levels; ++level) {
        const double distance = std::ldexp(scale, level);
        variance += distance * distance;
        if (distance < smallestDistance)
            continue;
        Step step;
        step.level.number = level;
        step.isHalved = distance / size >= largestDistance;
        size *= step.isHalved ? 2 : 1;
        step.level.distance = float((steps.empty() ? std::sqrt(variance) : distance) / size);
        step.taps = tapsAt(step.level.distance);
        const std::vector<double> after = filteredOnce(before, step.taps, size);
        step.level.noise = float(std::min(scale, 1.)
            * std::sqrt(std::pow(product(before, before), 2)
                - 2 * std::pow(product(before, after), 2) + std::pow(product(after, after), 2)));
        before = after;
        steps.push_back(step);
    }
    return steps;
}

static void changeFrom(
    std::span<const Step> steps, std::span<cv::Mat> planes, QPoint origin, const DetailWork& work);

static void changeAtHalfSize(
    std::span<const Step> steps, std::span<cv::Mat> planes, QPoint origin, const DetailWork& work)
{
    const QPoint start(origin.x() & 1, origin.y() & 1);
    std::vector<cv::Mat> halves, changed;
    for (const cv::Mat& plane : planes) {
        halves.push_back(halved(plane, start));
        changed.push_back(halves.back().clone());
    }
    if (halves.front().empty())
        return;
    changeFrom(steps, changed, (origin + start) / 2, work);
    for (size_t i = 0; i < planes.size(); ++i)
        addDoubled(changed[i] - halves[i], start, planes[i]);
}

static void changeFrom(
    std::span<const Step> steps, std::span<cv::Mat> planes, QPoint origin, const DetailWork& work)
{
    const Step& step = steps.front();
    std::vector<cv::Mat> smoothed;
    for (cv::Mat& plane : planes) {
        smoothed.emplace_back(plane.size(), CV_32FC1);
        const auto split = step.taps.pairs == 2 ? splitAtWholeDistance : splitBetweenPixels;
        split(plane, step.taps, smoothed.back());
    }
    work(step.level, planes, smoothed);

    const auto coarser = steps.subspan(1);
    if (!coarser.empty())
        (coarser.front().isHalved ? changeAtHalfSize : changeFrom)(coarser, smoothed, origin, work);
    for (size_t i = 0; i < planes.size(); ++i)
        add(smoothed[i], planes[i]);
}

void changeDetails(
    std::span<cv::Mat> planes, QPoint origin, double scale, int levels, const DetailWork& work)
{
    if (const std::vector<Step> steps = stepsFor(levels, scale); !steps.empty())
        changeFrom(steps, planes, origin, work);
}

int reachOfWavelets(int levels, double scale)
{
    return int(std::ceil(3 * std::ldexp(scale, levels - 1)));
}
