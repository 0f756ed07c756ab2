#pragma once

#include "light/BrightPart.h"

#include <algorithm>
#include <array>
#include <optional>
#include <vector>

class Distribution;

// What is known of a scene beside its tones. All in stops.
struct SceneFacts {
    // By how much more than the light itself the photographer wanted to see the dark parts.
    float brightestExposure = 0;
    bool isMiddleDark = false; // as in PictureInfo
    std::optional<float> lightValue; // as in PictureInfo
    float colorOfWhites = 0; // how far their strongest channel lies above what they seem
    BrightPart bright;
};

// Where the tones of a scene go so that all of it fits a display. Large differences shrink, most of
// all those between tones that are rare; fine detail stays. Everything in stops, the log2 of light.
class SceneTones {
public:
    // From places all over the scene, with the detail that each has.
    SceneTones(
        const std::vector<float>& stops, const std::vector<float>& detail, const SceneFacts& facts);

    float operator()(float stops, float detail) const
    {
        const float place = std::clamp((stops - m_darkest) / m_step, 0.f, float(steps));
        const int i = int(place);
        const float share = place - i;
        return m_tones[i] + (m_tones[i + 1] - m_tones[i]) * share
            + (m_details[i] + (m_details[i + 1] - m_details[i]) * share) * detail;
    }

private:
    static constexpr int steps = 128;

    std::array<float, steps> commonness(const std::vector<float>& stops) const;
    void shape(const std::array<float, steps>& commonness, float strength);
    void keepDetail(float isWhite);
    void bringWindowNearer(float middle, float share);
    void placeWhites(const Distribution& shown, float exposure, const SceneFacts& facts);
    Distribution shown(const std::vector<float>& stops, const std::vector<float>& detail) const;

    float m_darkest = 0, m_step = 1;
    std::array<float, steps + 2> m_tones{}, m_details{}; // the last one for whole places at the end
};
