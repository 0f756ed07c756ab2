#pragma once

#include "light/Color.h"

// Tones of single pixels, as several effects move them. Amounts are -1 to 1.

// Light of a display becomes more or less as in a darkroom. White stays white when there is more of
// it; when there is less it sinks slowly, and what was nearly white gets its colors back.
class LightChange {
public:
    explicit LightChange(float factor)
        : m_factor(factor)
    {
        const float lostStops = fastLog2(std::min(factor, 1.f));
        const float white = 1 / (1 + 0.065f * lostStops * lostStops);
        m_less = std::min(factor, 1.f) / white - 1;
        m_more = std::max(factor * factor, 1.f) - 1;
    }

    float operator()(float light) const
    {
        const float x = std::min(light, 1.f);
        return m_factor * x / ((1 + m_less * x) * std::sqrt(1 + m_more * x * x));
    }

private:
    float m_factor, m_less = 0, m_more = 0;
};

// The channel between the weakest and the strongest decides the hue. Most of it stays in its place
// between them; the rest follows its own light, as yellow turns to orange when the sun sinks.
inline Color mostlyInHueOf(Color before, Color changed)
{
    const float low = smallest(before), lowest = smallest(changed);
    const float spread = (largest(changed) - lowest) / std::max(largest(before) - low, 1e-6f);
    const Color sameHue = eachChannel(before, [=](float x) { return lowest + spread * (x - low); });
    return mix(changed, sameHue, 0.75f);
}

inline Color relitLight(Color light, float factor)
{
    return mostlyInHueOf(light, eachChannel(light, LightChange(factor)));
}

// With a factor for each channel, as behind a colored glass.
inline Color relitLight(Color light, Color factors)
{
    return {LightChange(factors.r)(light.r), LightChange(factors.g)(light.g),
        LightChange(factors.b)(light.b)};
}

// Contrast of display values: an S-curve from 0 to 1 that leaves the middle tones of most pictures
// in place, or its inverse for less contrast. Half of it works on each channel, which makes colors
// stronger, and half on the brightness alone.
// Loops over pixels need to know before which of the two it is: see withContrast().
template <bool isMore> class Contrast {
public:
    // The middle tones become 1 + growth times as steep.
    explicit Contrast(float growth)
        : m_steepness(std::max(4 * std::sqrt((3 + 0.66f * growth) * growth), 0.02f))
        , m_start(1 / (1 + std::exp(m_steepness * middle)))
        , m_range(1 / (1 + std::exp(m_steepness * (middle - 1))) - m_start)
    {
    }

    float operator()(float value) const
    {
        const float x = clamped(value);
        if constexpr (isMore)
            return value - x + (1 / (1 + fastExp(m_steepness * (middle - x))) - m_start) / m_range;
        const float place = m_start + m_range * x;
        return value - x + middle + fastLog2(place / (1 - place)) * 0.693147181f / m_steepness;
    }

    float gainOfLight(Color value) const
    {
        const Color light = decoded(value);
        const float gain = gainAt(luminosity(light));
        if constexpr (!isMore)
            return gain;
        // No further than the strongest channel of a screen, else bright skin and petals are cut.
        return std::min(gain, gainAt(largest(sRGBFromWorking * light)));
    }
    Color appliedTo(Color value, float gainOfLight) const
    {
        Color channels{(*this)(value.r), (*this)(value.g), (*this)(value.b)};
        if constexpr (isMore)
            channels = mostlyInHueOf(value, channels);
        return mix(channels, encoded(decoded(value) * gainOfLight), 0.5f);
    }

private:
    [[gnu::always_inline]] float gainAt(float light) const
    {
        const float before = std::max(light, 1e-5f);
        return decoded((*this)(encoded(before))) / before;
    }

    static constexpr float middle = 0.47f;

    float m_steepness, m_start, m_range;
};

template <class F> void withContrast(float amount, F f) // -1 to 1
{
    if (amount >= 0)
        f(Contrast<true>(1.25f * amount));
    else
        f(Contrast<false>(-0.6f * amount));
}

// Darkens bright display values, what is nearly white most, so that clouds and white walls show
// what is in them. White itself would turn grey. Differences between the channels stay, else colors
// would look dull.
class DarkerWhites {
public:
    explicit DarkerWhites(float amount) // 0 to 1
        : m_bright(0.24f * amount)
        , m_white(0.193f * amount)
    {
    }

    Color operator()(Color value) const
    {
        const float x = clamped(split(value).y), x2 = x * x;
        const float loss = x2 * x2 * (m_bright - m_white * x2 * x2 * x2);
        return eachChannel(value, [=](float v) { return std::max(v - loss, 0.f); });
    }

private:
    float m_bright, m_white;
};

// Lifts the brightest display values, lifts or lowers the darkest and leaves the middle alone.
class WhitesAndBlacks {
public:
    WhitesAndBlacks(float whites, float blacks) // whites from 0
        : m_whites4(0.2f * whites)
        , m_blacks4(std::min(0.12f * blacks, 0.f))
        , m_blacks8(std::max(1.4f * blacks, 0.f))
    {
    }

    float operator()(float value) const
    {
        const float x = clamped(value), x2 = x * x, z2 = (1 - x) * (1 - x);
        const float z4 = z2 * z2; // black itself only gets darker
        return clamped(x + x2 * x2 * m_whites4 + z4 * (m_blacks4 + m_blacks8 * x * z4));
    }
    Color operator()(Color value) const { return eachChannel(value, *this); }

private:
    float m_whites4, m_blacks4, m_blacks8;
};

// Light with its distance from grey multiplied.
inline Color saturated(Color light, float strength)
{
    const float grey = luminosity(light);
    return mix(Color{grey, grey, grey}, light, strength);
}
