#pragma once

#include "effects/Effect.h"

// The soft line across the picture where the two halves of a graduated filter meet. It lies in the
// picture as it is seen: the sky of a portrait is at its top, however the camera stored it.
class Band {
public:
    // The parameters of a filter, followed by those that place the line on the canvas.
    static std::vector<ParameterKind> withPlaces(std::vector<ParameterKind> parameters);

    Band(const EffectValues& values, const Place& seen);

    static QMap<QString, double> keepPlace( // see Effect.h
        const EffectValues& values, const Place& before, const Place& after);

    // How much a pixel of that place belongs to the upper half, without an edge anywhere.
    float top(float x, float y) const
    {
        const float u = clamped(0.5f - (m_across * x + m_down * y + m_start));
        return u * u * u * (u * (6 * u - 15) + 10);
    }

private:
    // The distance below the line, in its widths.
    float m_across = 0, m_down = 0, m_start = 0;
};
