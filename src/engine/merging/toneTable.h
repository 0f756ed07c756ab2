#pragma once

#include "light/Color.h"

#include <array>

// Tables of numbers that change with the tone: one for each of equal parts of 0 to 1.

template <size_t parts> int partOfTone(const std::array<float, parts>&, float tone)
{
    return std::clamp(int(tone * parts), 0, int(parts) - 1);
}

// A number holds for the middle of its part. Between two of them they mix.
template <size_t parts> float readTone(const std::array<float, parts>& table, float tone)
{
    const float place = clamped(tone * parts - 0.5f, 0, parts - 1.001f);
    const int part = int(place);
    return mix(table[part], table[part + 1], place - part);
}
