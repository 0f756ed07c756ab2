#pragma once

#include "light/Color.h"

#include <array>
#include <functional>
#include <optional>

// A power with a straight toe, as most color spaces have it. Odd below 0, continued above 1.
struct PowerCurve {
    float power = 1, scale = 1, offset = 0;
    float toeEnd = 0, toeSlope = 1;

    float light(float value) const
    {
        const float a = std::abs(value);
        const float high = fastPow(a * scale + offset, power);
        return std::copysign(a < toeEnd ? a * toeSlope : high, value);
    }
    float value(float light) const
    {
        const float a = std::abs(light);
        const float high = (fastPow(a, 1 / power) - offset) / scale;
        return std::copysign(a < toeEnd * toeSlope ? a / toeSlope : high, light);
    }
};
constexpr PowerCurve curveOfSRGB{2.4f, 1 / 1.055f, 0.055f / 1.055f, 0.04045f, 1 / 12.92f};

// For a place in a table: what is no number counts as black.
inline float fromBlackToWhite(float value) { return std::max(0.f, std::min(value, 1.f)); }

// Any other rising curve, for 0 to 1. Between values and roots of light it is nearly straight, so
// that interpolation keeps the shadows.
class TableCurve {
public:
    // Nothing when it doesn't rise.
    static std::optional<TableCurve> fromFunction(const std::function<float(float)>& light);

    float light(float value) const
    {
        const float root = at(m_roots, value);
        return root * root;
    }
    float value(float light) const { return at(m_values, std::sqrt(std::max(light, 0.f))); }

private:
    static constexpr int steps = 4096;
    using Table = std::array<float, steps + 2>; // the last one twice

    static float at(const Table& table, float x)
    {
        const float place = fromBlackToWhite(x) * steps;
        const int step = int(place);
        return table[step] + (table[step + 1] - table[step]) * (place - float(step));
    }

    Table m_roots, m_values;
};
