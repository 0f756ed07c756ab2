#pragma once

#include "light/Color.h"

// Tones of single pixels, as several effects move them. Amounts are -1 to 1.

// White may stand for much more light than a display can show; a strong color doesn't. So it is the
// weakest channel that tells how far light was beyond it.
inline float weakestChannel(Color light) { return clamped(smallest(light), 1e-4f, 1); }

// The stops of what a display shows, as those of the light behind it.
inline float displayStops(Color light)
{
    const float weakest = weakestChannel(light);
    const float seen = luminosity(light) * shoulderInverted(weakest) / weakest;
    return std::max(fastLog2(std::max(seen, 1e-6f)), darkestStop);
}

// The light of a display as if there were more of it: colors fade to white as on film.
inline Color brighterLight(Color light, float factor)
{
    return eachChannel(light, [=](float x) { return shoulder(shoulderInverted(x) * factor); });
}

// As if there were less: colors keep their hue. Channel by channel, the yellow around a setting sun
// would turn pink.
inline Color darkerLight(Color light, float factor)
{
    const float weakest = weakestChannel(light);
    return light * (shoulder(shoulderInverted(weakest) * factor) / weakest);
}

inline Color relitLight(Color light, float factor)
{
    return mix(brighterLight(light, factor), darkerLight(light, factor), factor < 1 ? 1 : 0);
}

// Contrast of display values: an S-curve through 0, ½ and 1, or its inverse for less contrast. Half
// of it works on each channel, which makes colors stronger, and half on the brightness alone.
// Loops over pixels need to know before which of the two it is: see withContrast().
template <bool isMore> class Contrast {
public:
    explicit Contrast(float amount)
        : m_steepness(std::max(4 * std::abs(amount), 0.02f))
        , m_start(1 / (1 + std::exp(m_steepness / 2)))
    {
    }

    float operator()(float value) const
    {
        const float x = clamped(value);
        if constexpr (isMore)
            return value - x + (1 / (1 + fastExp(m_steepness * (0.5f - x))) - m_start) / range();
        const float place = m_start + range() * x;
        return value - x + 0.5f + fastLog2(place / (1 - place)) * 0.693147181f / m_steepness;
    }

    float gainOfLight(Color value) const
    {
        const float before = std::max(luminosity(decoded(value)), 1e-5f);
        return decoded((*this)(encoded(before))) / before;
    }
    Color appliedTo(Color value, float gainOfLight) const
    {
        const Color channels{(*this)(value.r), (*this)(value.g), (*this)(value.b)};
        return mix(channels, encoded(decoded(value) * gainOfLight), 0.5f);
    }

private:
    float range() const { return 1 - 2 * m_start; }

    float m_steepness, m_start;
};

template <class F> void withContrast(float amount, F f) // -1 to 1
{
    if (amount >= 0)
        f(Contrast<true>(amount));
    else
        f(Contrast<false>(amount));
}

// Lifts or lowers the brightest and the darkest display values and leaves the middle alone.
class WhitesAndBlacks {
public:
    WhitesAndBlacks(float whites, float blacks)
        : m_whites4(std::max(0.15f * whites, 0.f))
        , m_whites6(std::min(0.12f * whites, 0.f))
        , m_blacks4(std::min(0.12f * blacks, 0.f))
        , m_blacks6(std::max(0.10f * blacks, 0.f))
    {
    }

    float operator()(float value) const
    {
        const float x = clamped(value), x2 = x * x, z2 = (1 - x) * (1 - x);
        return clamped(
            x + x2 * x2 * (m_whites4 + m_whites6 * x2) + z2 * z2 * (m_blacks4 + m_blacks6 * z2));
    }
    Color operator()(Color value) const { return eachChannel(value, *this); }

private:
    float m_whites4, m_whites6, m_blacks4, m_blacks6;
};

// Light with its distance from grey multiplied.
inline Color saturated(Color light, float strength)
{
    const float grey = luminosity(light);
    return mix(Color{grey, grey, grey}, light, strength);
}
