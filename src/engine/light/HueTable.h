#pragma once

#include "light/Tile.h"

#include <vector>

// Hue, saturation and brightness of linear red, green and blue; hue from 0 to 6.
struct HueColor {
    float hue = 0, saturation = 0, value = 0;
};

inline HueColor hueColorOf(Color c)
{
    const float value = largest(c), range = value - smallest(c);
    const float scale = 1 / std::max(range, 1e-9f);
    const float nearRed = (c.g - c.b) * scale, nearGreen = 2 + (c.b - c.r) * scale,
                nearBlue = 4 + (c.r - c.g) * scale;
    const float other = value == c.g ? nearGreen : nearBlue;
    const float hue = value == c.r ? nearRed : other;
    return {hue < 0 ? hue + 6 : hue, range / std::max(value, 1e-9f), value};
}

inline Color colorOf(HueColor c)
{
    const auto channel = [c](float offset) {
        const float turned = c.hue + offset;
        const float k = turned - 6 * std::floor(turned * (1 / 6.f));
        return c.value * (1 - c.saturation * clamped(std::min(k, 4 - k)));
    };
    return {channel(5), channel(3), channel(1)};
}

// What a camera profile does to single colors: a shift of the hue and factors for saturation and
// brightness, for a grid of all three.
class HueTable {
public:
    HueTable() = default;
    // Three numbers for each place, saturation running fastest, then hue. Empty when they don't
    // fit.
    HueTable(const std::vector<float>& divisions, const std::vector<float>& numbers,
        bool hasEncodedValues);

    bool isEmpty() const { return m_shifts.empty(); }
    HueTable mixedWith(const HueTable& other, float share) const; // where both have one shape
    void apply(Tile& hueColors) const; // hue, saturation and value in place of the three colors

private:
    int m_hues = 0, m_saturations = 0, m_values = 0;
    bool m_hasEncodedValues = false;
    std::vector<float> m_shifts, m_saturationFactors, m_valueFactors;
};
