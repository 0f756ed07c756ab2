#include "layers/MaskValues.h"

#include "light/fast.h"

#include <opencv2/imgproc.hpp>

#include <array>

namespace {
// What one pixel of a render sees along one direction: four neighbors and their shares.
struct Taps {
    std::vector<int> first;
    std::array<std::vector<float>, 4> shares;
};
}

enum class Enlarging { Linear, Smooth };

// For pixels of a render from `start` on. Each is `step` pixels of the mask wide, and the first one
// of all begins at `offset`.
static Taps tapsFor(
    int start, int count, double step, double offset, int length, Enlarging enlarging)
{
    Taps taps;
    taps.first.resize(count);
    for (auto& shares : taps.shares)
        shares.resize(count);

    for (int i = 0; i < count; ++i) {
        const double center = offset + (start + i + 0.5) * step;
        std::array<double, 4> shares{};
        int first = 0;
        if (step >= 1) { // the mean of what the pixel covers
            const double width = std::min(step, 3.), from = center - width / 2;
            first = std::floor(from);
            for (int tap = 0; tap < 4; ++tap)
                shares[tap] = std::clamp(from + width - first - tap, 0., 1.)
                    - std::clamp(from - first - tap, 0., 1.);
            for (double& share : shares)
                share /= width;
        } else {
            first = std::floor(center - 0.5) - 1;
            const double t = center - 1.5 - first, u = 1 - t;
            if (enlarging == Enlarging::Linear)
                shares = {0, u, t, 0};
            else
                shares = {u * u * u / 6, 2 / 3. - t * t + t * t * t / 2,
                    2 / 3. - u * u + u * u * u / 2, t * t * t / 6};
        }
        taps.first[i] = std::clamp(first, -3, length - 1);
        for (int tap = 0; tap < 4; ++tap)
            taps.shares[tap][i] = shares[tap];
    }
    return taps;
}

VECTORIZED static void mixRows(const std::array<const float*, 4>& rows,
    const std::array<float, 4>& shares, int count, float* to)
{
    for (int x = 0; x < count; ++x)
        to[x] = rows[0][x] * shares[0] + rows[1][x] * shares[1] + rows[2][x] * shares[2]
            + rows[3][x] * shares[3];
}

VECTORIZED static void mixColumns(
    const float* row, const Taps& taps, int count, float* __restrict to)
{
    const int* first = taps.first.data();
    const float *a = taps.shares[0].data(), *b = taps.shares[1].data(), *c = taps.shares[2].data(),
                *d = taps.shares[3].data();
    for (int x = 0; x < count; ++x) {
        const float* from = row + first[x];
        to[x] = from[0] * a[x] + from[1] * b[x] + from[2] * c[x] + from[3] * d[x];
    }
}

// Enlarges or reduces. The source holds the pixels that the taps name, from the place of `origin`.
static cv::Mat resampled(const cv::Mat& source, QPoint origin, const Taps& across, const Taps& down)
{
    const int width = across.first.size(), height = down.first.size();
    cv::Mat values(height, width, CV_32FC1);
    std::vector<float> row(source.cols);
    for (int y = 0; y < height; ++y) {
        const int top = down.first[y] - origin.y();
        mixRows({source.ptr<float>(top), source.ptr<float>(top + 1), source.ptr<float>(top + 2),
                    source.ptr<float>(top + 3)},
            {down.shares[0][y], down.shares[1][y], down.shares[2][y], down.shares[3][y]},
            source.cols, row.data());
        mixColumns(row.data() - origin.x(), across, width, values.ptr<float>(y));
    }
    return values;
}

cv::Mat MaskPixels::sampled(QRect rect, const QTransform& toMask, double blur) const
{
    // The most reduced level that still holds all detail of the result.
    const double finest = std::min(toMask.m11(), toMask.m22());
    const int level
        = std::clamp(std::max(std::ilogb(finest), blur > 0 ? std::ilogb(blur / 2) : 0), 0, 8);
    const QTransform toLevel
        = toMask * QTransform::fromScale(std::ldexp(1, -level), std::ldexp(1, -level));

    const Enlarging enlarging = blur > 0 ? Enlarging::Smooth : Enlarging::Linear;
    const QSize size = reducedSize(level);
    const Taps across
        = tapsFor(rect.x(), rect.width(), toLevel.m11(), toLevel.dx(), size.width(), enlarging);
    const Taps down
        = tapsFor(rect.y(), rect.height(), toLevel.m22(), toLevel.dy(), size.height(), enlarging);

    // Enlarging smoothly blurs by itself a little.
    const double blurred = std::ldexp(blur, -level);
    const double variance = blurred * blurred - (toLevel.m11() < 1 ? 1 / 3. : 0);
    const double deviation = std::sqrt(std::max(0., variance));
    const int margin = deviation > 0.3 ? std::ceil(3 * deviation) : 0;
    const QRect needed(QPoint(across.first.front(), down.first.front()),
        QPoint(across.first.back() + 3, down.first.back() + 3));
    const QRect read = needed.adjusted(-margin, -margin, margin, margin);

    cv::Mat source;
    readReduced(read, level).convertTo(source, CV_32F, 1 / 65535.);
    if (margin > 0)
        cv::GaussianBlur(source, source, {2 * margin + 1, 2 * margin + 1}, deviation);
    return resampled(source, read.topLeft(), across, down);
}

cv::Mat maskValues(const MaskState& mask, QRect rect, const QTransform& toCanvas)
{
    cv::Mat values = mask.pixels.sampled(rect, toCanvas, mask.feather / 3);
    if (mask.density > 0)
        values.convertTo(values, CV_32F, 1 - mask.density / 100, mask.density / 100);
    return values;
}
