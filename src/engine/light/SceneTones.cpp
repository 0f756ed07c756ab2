#include "light/SceneTones.h"

#include "light/Color.h"
#include "light/Distribution.h"
#include "light/fast.h"

#include <cmath>

static constexpr float largestRange = 7; // stops that the scene may fill on the display
static constexpr float lowestSlope = 0.35f, highestSlope = 1;
static constexpr float rangeOfWindow = 2.5f; // stops above the middle of a room
static constexpr float middleOfRooms = -2.05f; // below white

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
        tone += slope * m_step;
    }
    m_tones.back() = m_tones[steps];
    keepDetail(0);
}

// How much of a difference in stops the display keeps.
static float slopeOfDisplay(float stops)
{
    constexpr float step = 0.1f;
    return fastLog2(shoulder(fastExp2(stops + step)) / shoulder(fastExp2(stops))) / step;
}

// What the display takes from whites, they get before. Colors would fade at different places, which
// shows around the sun.
void SceneTones::keepDetail(float isWhite)
{
    for (int i = 0; i < steps; ++i) {
        const float slope = (m_tones[i + 1] - m_tones[i]) / m_step;
        const float kept = std::max(slopeOfDisplay(m_tones[i]), 0.65f);
        const float strength = 1.35f / mix(1, kept, isWhite);
        m_details[i] = std::min(strength, 3 * slope) - slope; // more would make rims
    }
    m_details[steps] = m_details[steps + 1] = m_details[steps - 1];
}

// The view keeps this share of its differences, for the room would be dim beside it.
void SceneTones::bringWindowNearer(float middle, float share)
{
    const auto before = m_tones;
    for (int i = 0; i < steps; ++i) {
        const float isWindow = smoothstep(middle - 0.5f, middle + 0.5f, m_darkest + i * m_step);
        m_tones[i + 1] = m_tones[i] + (before[i + 1] - before[i]) * mix(1, share, isWindow);
    }
    m_tones.back() = m_tones[steps];
}

VECTORIZED Distribution SceneTones::shown(
    const std::vector<float>& stops, const std::vector<float>& detail) const
{
    std::vector<float> result(stops.size());
    const float *tone = stops.data(), *fine = detail.data();
    float* __restrict to = result.data();
    const int count = stops.size();
#pragma GCC ivdep
    for (int i = 0; i < count; ++i)
        to[i] = (*this)(tone[i], fine[i]);
    return Distribution(result);
}

// Stops to add. Bright tones come near white; where dark ones fill the picture, they pull it up.
static float fittingExposure(const Distribution& shown)
{
    const float bright = shown.quantile(0.97);
    return std::max((bright - shown.quantile(0.5)) / 2 - 1.2f, -0.65f) - bright;
}

// Stops to take off again, because a night stays a night: its brightest exposure burns little more
// than the lamps, and a good part is still black there, which no room is by day. A day that was
// exposed as dark shows in its exposure data; without them, less is taken off where all exposures
// are alike. No night gets darker than it was wanted, which is as the brightest exposure shows it.
// That of a long series was made for the blacks alone and shows more, unless it is a day with many
// dark exposures: at night lamps are white in the middle one.
static float darknessOfNight(float middleShown, const Distribution& scene, const SceneFacts& facts)
{
    const float brightest = facts.brightestExposure;
    const bool isDay = facts.isMiddleDark && !facts.lightValue;
    const float wanted = isDay ? brightest : std::min(brightest, 1 + brightest / 2);
    const float middle = scene.quantile(0.5), most = mix(middle, scene.quantile(0.9), 1 / 3.f);
    const float isDim = smoothstep(-0.4f, -1.5f, most + wanted);
    const float isPartlyBlack = smoothstep(-5.4f, -6.4f, scene.quantile(0.1) + wanted);
    constexpr float belowWhite = 2.5f; // what light meters take for the middle
    const float isNight
        = facts.lightValue ? smoothstep(9, 6, *facts.lightValue + most + belowWhite) : 1;
    const float brighter = middleShown - middle - wanted;
    return isDim * isPartlyBlack * isNight
        * clamped(facts.lightValue ? brighter : std::min(brighter, wanted), 0, 1.5f);
}

// White is white, also where nothing in the scene is much brighter than its clouds or walls. Colors
// would only fade, and so would the view out of a window. Large surfaces other than a white sky
// stay below that, where they have room for their shape.
void SceneTones::placeWhites(const Distribution& shown, float exposure, const SceneFacts& facts)
{
    const float brightest = shown.quantile(0.995) + exposure;
    const float surfaces = shown.quantile(0.9) + exposure;
    const float isWhite = smoothstep(0.3f, 0.05f, facts.colorOfWhites)
        * smoothstep(-0.7f, 0, brightest) * (1 - facts.bright.isWindow);
    const float isWhiteSky = isWhite * facts.bright.isSky;
    const float room = mix(0.15f - surfaces, 1.3f, isWhiteSky);
    const float missing = isWhite * clamped(std::min(1.5f - brightest, room), 0, 1.3f);
    const float change = missing - (1 - isWhiteSky) * clamped(surfaces + 0.1f, 0, 0.3f);
    for (float& tone : m_tones) {
        const float place = clamped((tone + 2) / (brightest + 2), 0, 1.5f);
        tone += change * place * place;
    }
}

SceneTones::SceneTones(
    const std::vector<float>& stops, const std::vector<float>& detail, const SceneFacts& facts)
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
        const bool fits = tones.quantile(0.995) - tones.quantile(0.01) <= largestRange;
        if (i == 0 && fits)
            break;
        (fits ? low : high) = strength;
    }

    Distribution tones = shown(stops, detail);
    const Distribution scene(stops);
    const auto darkness = [&](float exposure) {
        return darknessOfNight(tones.quantile(0.5) + exposure, scene, facts);
    };
    float exposure = fittingExposure(tones);
    const float range = tones.quantile(0.97) - tones.quantile(0.5);
    const float hasWindow = facts.bright.isWindow * smoothstep(1.5f, rangeOfWindow, range)
        * smoothstep(0.5f, 0, darkness(exposure));
    if (hasWindow > 0) {
        bringWindowNearer(
            scene.quantile(0.5), mix(1, clamped(rangeOfWindow / range, 0.4f), hasWindow));
        tones = shown(stops, detail);
        exposure = fittingExposure(tones);
        exposure += hasWindow * clamped(middleOfRooms - tones.quantile(0.5) - exposure, 0, 0.7f);
    }
    exposure -= darkness(exposure);
    for (float& tone : m_tones)
        tone += exposure;
    placeWhites(tones, exposure, facts);
    keepDetail(smoothstep(0.3f, 0.05f, facts.colorOfWhites));
}
