#pragma once

#include <algorithm>
#include <array>
#include <vector>

class Distribution;

// Where the tones of a scene go so that all of it fits a display. Large differences shrink, most of
// all those between tones that are rare; fine detail stays. Everything in stops, the log2 of light.
class SceneTones {
public:
    // From places all over the scene, with the detail that each has. The brightest exposure shows
    // by how much more than the light itself the photographer wanted to see the dark parts.
    SceneTones(
        const std::vector<float>& stops, const std::vector<float>& detail, float brightestExposure);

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
    Distribution shown(const std::vector<float>& stops, const std::vector<float>& detail) const;

    float m_darkest = 0, m_step = 1;
    std::array<float, steps + 2> m_tones{}, m_details{}; // the last one for whole places at the end
};
