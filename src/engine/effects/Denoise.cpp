#include "effects/Denoise.h"

#include "light/Wavelets.h"

#include <algorithm>
#include <vector>

static constexpr int radius = 3; // of the box in which details are compared with noise
static constexpr int steps = 8; // of brightness

namespace {

// The mean square around each pixel of a plane, row after row from the top.
class LocalEnergy {
public:
    explicit LocalEnergy(const cv::Mat& plane)
        : m_plane(plane)
        , m_squares(side * plane.cols)
        , m_column(plane.cols + 2 * radius)
    {
        for (int y = 0; y < std::min(radius, plane.rows); ++y)
            square(y);
    }

    // The plane may change up to the row that was asked for last.
    [[gnu::always_inline]] inline void row(int y, float* __restrict mean)
    {
        if (y + radius < m_plane.rows)
            square(y + radius);
        const float* rows[side];
        for (int i = 0; i < side; ++i)
            rows[i] = squares(
                cv::borderInterpolate(y + i - radius, m_plane.rows, cv::BORDER_REFLECT_101));
        float* __restrict column = m_column.data() + radius;
        const int width = m_plane.cols;
        for (int x = 0; x < width; ++x)
            column[x] = (rows[0][x] + rows[1][x]) + (rows[2][x] + rows[3][x])
                + (rows[4][x] + rows[5][x]) + rows[6][x];
        for (int i = 1; i <= radius; ++i) {
            column[-i] = column[cv::borderInterpolate(-i, width, cv::BORDER_REFLECT_101)];
            column[width - 1 + i]
                = column[cv::borderInterpolate(width - 1 + i, width, cv::BORDER_REFLECT_101)];
        }
        for (int x = 0; x < width; ++x)
            mean[x] = ((column[x - 3] + column[x + 3]) + (column[x - 2] + column[x + 2])
                          + (column[x - 1] + column[x + 1]) + column[x])
                    / (side * side)
                + 1e-12f;
    }

private:
    static constexpr int side = 2 * radius + 1;

    float* squares(int y) { return m_squares.data() + y % side * m_plane.cols; }

    [[gnu::always_inline]] inline void square(int y)
    {
        const float* __restrict detail = m_plane.ptr<float>(y);
        float* __restrict result = squares(y);
        for (int x = 0; x < m_plane.cols; ++x)
            result[x] = detail[x] * detail[x];
    }

    const cv::Mat& m_plane;
    std::vector<float> m_squares; // of the rows around, each at its number modulo side
    std::vector<float> m_column;
};

// What happens to one plane in one level.
struct Shrinking {
    std::array<float, steps> variance{}; // of its noise, from dark to bright
    float threshold = 1; // how much stronger than noise a detail must be
    float share = 1; // of the noise that goes

    Shrinking(const WaveletLevel& level, const NoiseProfile::Plane& noise, float strength,
        float thresholdAtFullShare)
        : threshold(thresholdAtFullShare * std::max(1.f, strength / fullShare))
        , share(std::min(1.f, strength / fullShare))
    {
        threshold *= threshold;
        for (int step = 0; step < steps; ++step)
            variance[step] = std::pow(
                noise.deviation[step] * noise.coarseness[level.number] * level.noise, 2.f);
    }

    static constexpr float fullShare = 60; // from this strength on, all noise goes
};

}

// A sum of ramps in place of a look into the table, which would not become vector instructions.
static float varianceAt(float brightness, const std::array<float, steps>& variance)
{
    const float place = brightness * steps - 0.5f;
    float sum = variance[0];
    for (int i = 0; i + 1 < steps; ++i)
        sum += (variance[i + 1] - variance[i]) * clamped(place - i);
    return sum;
}

// What is left of a detail: nothing of noise, nearly all where there is clearly more.
static float keptShare(float energy, float noise) { return smoothstep(0, 1, 1 - noise / energy); }

VECTORIZED static void shrinkLuma(
    cv::Mat& details, const cv::Mat& brightness, const Shrinking& shrinking, cv::Mat& edges)
{
    LocalEnergy energy(details);
    std::vector<float> buffer(details.cols);
    float* __restrict mean = buffer.data();
    const auto [variance, threshold, share] = shrinking;
    for (int y = 0; y < details.rows; ++y) {
        energy.row(y, mean);
        float* __restrict detail = details.ptr<float>(y);
        float* __restrict edge = edges.ptr<float>(y);
        const float* __restrict bright = brightness.ptr<float>(y);
        for (int x = 0; x < details.cols; ++x) {
            const float noise = varianceAt(bright[x], variance);
            const float kept = keptShare(mean[x], noise * threshold);
            detail[x] *= mix(1, kept, share);
            edge[x] = 0.9f * std::max(0.f, 1 - 3 * noise / mean[x]);
        }
    }
}

// Colors change where the brightness does, so less is taken from them there: else they would run
// over the edges.
VECTORIZED static void shrinkColor(
    cv::Mat& details, const cv::Mat& brightness, const Shrinking& shrinking, const cv::Mat& edges)
{
    LocalEnergy energy(details);
    std::vector<float> buffer(details.cols);
    float* __restrict mean = buffer.data();
    const auto [variance, threshold, share] = shrinking;
    for (int y = 0; y < details.rows; ++y) {
        energy.row(y, mean);
        float* __restrict detail = details.ptr<float>(y);
        const float* __restrict edge = edges.ptr<float>(y);
        const float* __restrict bright = brightness.ptr<float>(y);
        for (int x = 0; x < details.cols; ++x) {
            const float noise = varianceAt(bright[x], variance) * threshold;
            const float keptAtEdge = mean[x] / (mean[x] + 0.3f * noise);
            const float kept = mix(keptShare(mean[x], noise), keptAtEdge, edge[x]);
            detail[x] *= mix(1, kept, share);
        }
    }
}

static int colorLevels(const DenoiseStrength& strength) { return std::min(strength.levels + 1, 5); }

void denoise(Tile& tile, const NoiseProfile& noise, const DenoiseStrength& strength, double scale)
{
    constexpr float lumaThresholds[] = {1.3f, 1.15f, 1, 0.9f, 0.9f};
    constexpr float colorThresholds[] = {4, 1.8f, 1.3f, 1.1f, 1.1f};
    splitLuma(tile);
    const bool hasColor = strength.color > 0;
    const std::span<cv::Mat> planes(tile.planes.data(), hasColor ? 3 : 1);
    changeDetails(planes, tile.origin, scale, hasColor ? colorLevels(strength) : strength.levels,
        [&](const WaveletLevel& level, std::span<cv::Mat> details,
            std::span<const cv::Mat> smoothed) {
            const float luminance = level.number < strength.levels ? strength.luminance : 0;
            cv::Mat edges(details[0].size(), CV_32FC1);
            shrinkLuma(details[0], smoothed[0],
                {level, noise.planes[0], luminance, lumaThresholds[level.number]}, edges);
            for (size_t plane = 1; plane < details.size(); ++plane)
                shrinkColor(details[plane], smoothed[0],
                    {level, noise.planes[plane], strength.color, colorThresholds[level.number]},
                    edges);
        });
    joinLuma(tile);
}

int reachOfDenoise(const DenoiseStrength& strength, double scale)
{
    return reachOfWavelets(strength.color > 0 ? colorLevels(strength) : strength.levels, scale);
}
