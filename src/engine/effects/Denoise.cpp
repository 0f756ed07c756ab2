#include "effects/Denoise.h"

#include "effects/LocalEnergy.h"
#include "light/Wavelets.h"

using VarianceByBrightness = decltype(NoiseProfile::Plane::deviation);

namespace {

// What happens to one plane in one level.
struct Shrinking {
    VarianceByBrightness variance{}; // of its noise
    float threshold = 1; // how much stronger than noise a detail must be
    float share = 1; // of the noise that goes

    Shrinking(const WaveletLevel& level, const NoiseProfile::Plane& noise, float strength,
        float thresholdAtFullShare)
        : threshold(thresholdAtFullShare * std::max(1.f, strength / fullShare))
        , share(std::min(1.f, strength / fullShare))
    {
        threshold *= threshold;
        for (size_t step = 0; step < variance.size(); ++step)
            variance[step] = std::pow(
                noise.deviation[step] * noise.coarseness[level.number] * level.noise, 2.f);
    }

    static constexpr float fullShare = 60; // from this strength on, all noise goes
};

}

// A sum of ramps in place of a look into the table, which would not become vector instructions.
static float varianceAt(float brightness, const VarianceByBrightness& variance)
{
    const float place = brightness * variance.size() - 0.5f;
    float sum = variance[0];
    for (size_t i = 0; i + 1 < variance.size(); ++i)
        sum += (variance[i + 1] - variance[i]) * clamped(place - i);
    return sum;
}

// What is left of a detail: nothing of noise, nearly all where there is clearly more.
static float keptShare(float energy, float noise) { return smoothstep(0, 1, 1 - noise / energy); }

namespace {

// What the loops below need to know about each pixel of a row: its noise, and the mean energy
// around it. They are short, since a long formula makes the processor wait for itself.
class NoiseRow {
public:
    NoiseRow(
        const cv::Mat& details, const cv::Mat& brightness, const VarianceByBrightness& variance)
        : m_energy(details)
        , m_brightness(brightness)
        , m_variance(variance)
        , m_noise(details.cols)
        , m_mean(details.cols)
    {
    }

    [[gnu::always_inline]] inline void moveTo(int y)
    {
        m_energy.row(y, m_mean.data());
        const VarianceByBrightness variance = m_variance;
        float* __restrict noise = m_noise.data();
        const float* __restrict bright = m_brightness.ptr<float>(y);
        for (size_t x = 0; x < m_noise.size(); ++x)
            noise[x] = varianceAt(bright[x], variance);
    }

    const float* noise() const { return m_noise.data(); }
    const float* energy() const { return m_mean.data(); }

private:
    LocalEnergy m_energy;
    const cv::Mat& m_brightness;
    const VarianceByBrightness m_variance;
    std::vector<float> m_noise, m_mean;
};

}

// Colors need the edges of the brightness; without colors the pointer is null.
VECTORIZED static void shrinkLuma(
    cv::Mat& details, const cv::Mat& brightness, const Shrinking& shrinking, cv::Mat* edges)
{
    NoiseRow row(details, brightness, shrinking.variance);
    const float threshold = shrinking.threshold, share = shrinking.share;
    for (int y = 0; y < details.rows; ++y) {
        row.moveTo(y);
        const float* __restrict noise = row.noise(), * __restrict energy = row.energy();
        float* __restrict detail = details.ptr<float>(y);
        for (int x = 0; x < details.cols; ++x)
            detail[x] *= mix(1, keptShare(energy[x], noise[x] * threshold), share);
        float* __restrict edge = edges ? edges->ptr<float>(y) : nullptr;
        for (int x = 0; edge && x < details.cols; ++x)
            edge[x] = 0.9f * std::max(0.f, 1 - 3 * noise[x] / energy[x]);
    }
}

// Colors change where the brightness does, so less is taken from them there: else they would run
// over the edges.
VECTORIZED static void shrinkColor(
    cv::Mat& details, const cv::Mat& brightness, const Shrinking& shrinking, const cv::Mat& edges)
{
    NoiseRow row(details, brightness, shrinking.variance);
    const float threshold = shrinking.threshold, share = shrinking.share;
    for (int y = 0; y < details.rows; ++y) {
        row.moveTo(y);
        const float* __restrict noise = row.noise(), * __restrict energy = row.energy();
        float* __restrict detail = details.ptr<float>(y);
        const float* __restrict edge = edges.ptr<float>(y);
        for (int x = 0; x < details.cols; ++x) {
            const float keptAtEdge = energy[x] / (energy[x] + noise[x]);
            const float kept = mix(keptShare(energy[x], noise[x] * threshold), keptAtEdge, edge[x]);
            detail[x] *= mix(1, kept, share);
        }
    }
}

static int colorLevels(const DenoiseStrength& strength) { return std::min(strength.levels + 1, 5); }

void denoise(Tile& tile, const NoiseProfile& noise, const DenoiseStrength& strength, double scale)
{
    constexpr float lumaThresholds[] = {1.3f, 1.15f, 1, 0.9f, 0.9f};
    constexpr float colorThresholds[] = {1.5f, 1.3f, 1.2f, 1.1f, 1.1f};
    splitLuma(tile);
    const bool hasColor = strength.color > 0;
    const std::span<cv::Mat> planes(tile.planes.data(), hasColor ? 3 : 1);
    changeDetails(planes, tile.origin, scale, hasColor ? colorLevels(strength) : strength.levels,
        [&](const WaveletLevel& level, std::span<cv::Mat> details,
            std::span<const cv::Mat> smoothed) {
            if (level.number < strength.finest)
                return;
            const float luminance = level.number < strength.levels ? strength.luminance : 0;
            cv::Mat edges;
            if (hasColor)
                edges.create(details[0].size(), CV_32FC1);
            shrinkLuma(details[0], smoothed[0],
                {level, noise.planes[0], luminance, lumaThresholds[level.number]},
                hasColor ? &edges : nullptr);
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
