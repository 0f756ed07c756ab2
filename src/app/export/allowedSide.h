#pragma once

#include <algorithm>

// How many pixels a side of a written picture may be asked to have.
inline constexpr int smallestSide = 50, largestSide = 15000;

template <class Number> Number allowedSide(Number side)
{
    return std::clamp<Number>(side, smallestSide, largestSide);
}
