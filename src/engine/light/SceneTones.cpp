#include "light/SceneTones.h"

#include "light/Color.h"
#include "light/Distribution.h"
#include "light/fast.h"

#include <cmath>

static constexpr float range = 7; // stops that the scene may fill on the display
static constexpr float lowestSlope = 0.35f, highestSlope = 1;
static constexpr float detailKept = 1.35f;

// How common each tone is, against the most common one.
std::array<float, SceneTones::steps> SceneTones::commonness(const std::vector<float>& stops) const
{
    std::array<float, steps> counts{}, smooth{};
    for (const float tone : stops)
        ++counts[std::clamp(int((tone - m_darkest) / m_step), 0, steps - 1)];
    for (int i = 0; i < steps; ++i)
        for (int j = 0; j < steps; ++j)
            smooth[i] += counts[j] * fastExp2(-0.72f * (i - j) * (i - j) * m_step * m_step);
    const float most = *std::max_element(smooth.begin(), smooth.end());
    for (float& count : smooth)
        count /= most;
    return smooth;
}

void SceneTones::shape(const std::array<float, steps>& commonness, float strength)
{
    float tone = m_darkest;
    for (int i = 0; i <= steps; ++i) {
        const float common = commonness[std::min(i, steps - 1)];
        const float slope
            = std::clamp(strength * std::cbrt(common + 0.001f), lowestSlope, highestSlope);
        m_tones[i] = tone;
        m_details[i] = std::min(detailKept, 3 * slope) - slope; // more would make rims
        tone += slope * m_step;
    }
    m_tones.back() = m_tones[steps];
    m_details.back() = m_details[steps];
}

Distribution SceneTones::shown(
    const std::vector<float>& stops, const std::vector<float>& detail) const
{
    std::vector<float> tones(stops.size());
    std::transform(stops.begin(), stops.end(), detail.begin(), tones.begin(), *this);
    return Distribution(tones);
}

// Stops to add. Middle and bright tones come to their places, whatever light the files call 1. But
// a night stays a night: its brightest exposure burns little more than the lamps, and a good part
// is still black there, which no room is by day.
static float fittingExposure(
    const Distribution& shown, const Distribution& scene, float brightestExposure)
{
    const float fitting = (-2.4f - shown.quantile(0.5) - shown.quantile(0.97)) / 2;
    const float most = mix(scene.quantile(0.5), scene.quantile(0.9), 1 / 3.f) + brightestExposure;
    const float dark = scene.quantile(0.1) + brightestExposure;
    return fitting
        - smoothstep(-0.4f, -1.5f, most) * smoothstep(-5.4f, -6.4f, dark)
        * clamped(brightestExposure, 0, 2);
}

SceneTones::SceneTones(
    const std::vector<float>& stops, const std::vector<float>& detail, float brightestExposure)
{
    const auto [darkest, brightest] = std::minmax_element(stops.begin(), stops.end());
    m_darkest = *darkest;
    m_step = std::max(*brightest - *darkest, 0.1f) / steps;
    const auto common = commonness(stops);

    // Only as much as it needs to fit the display.
    float low = lowestSlope, high = 10;
    for (int i = 0; i < 10; ++i) {
        const float strength = i ? (low + high) / 2 : high;
        shape(common, strength);
        const Distribution tones = shown(stops, detail);
        const bool fits = tones.quantile(0.995) - tones.quantile(0.01) <= range;
        if (i == 0 && fits)
            break;
        (fits ? low : high) = strength;
    }

    const float exposure
        = fittingExposure(shown(stops, detail), Distribution(stops), brightestExposure);
    for (float& tone : m_tones)
        tone += exposure;
}
