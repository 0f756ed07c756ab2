#include "light/Wavelets.h"

#include "light/SplineTaps.h"
#include "light/fast.h"

#include <vector>

static constexpr float smallestDistance = 0.3f; // a finer level has no effect on the pixels
static constexpr float largestDistance = 4; // from here on, half the size shows the same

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
    SplineTaps taps;
    bool isHalved = false; // against the step before
};
}

// The filter along one direction after all steps so far, for the noise that it leaves.
static std::vector<double> filteredOnce(
    const std::vector<double>& line, const SplineTaps& taps, int step)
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
        step.isHalved = !steps.empty() && distance / size >= largestDistance;
        size *= step.isHalved ? 2 : 1;
        step.level.distance = float((steps.empty() ? std::sqrt(variance) : distance) / size);
        step.taps = SplineTaps(step.level.distance);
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
        splitBySpline(plane, step.taps, smoothed.back());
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
