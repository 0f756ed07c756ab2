#pragma once

#include "picturefiles/RowKind.h"

// How the light of a sensor gets back what was clipped. Everything is built into the loops over
// tiles.

// Above these shares of its full light a color is taken for clipped, slowly at first, and blue for
// nearly clipped. Rows without any of these stay as they are.
constexpr float clippedFrom = 0.95f, nearlyClippedFrom = 0.8f;

// How much of each color is lost by clipping, 0 to 1, from the shares of their full light. Once
// another color is clipped this begins at half of the full light: where the last one is full too
// only white is left, and a lamp must not get there in one step.
[[gnu::always_inline]] inline Color lossOf(Color share)
{
    const auto from
        = [](float least, float x) { return clamped((x - least) * (1 / (0.99f - least))); };
    const Color own = eachChannel(share, [=](float x) { return from(clippedFrom, x); });
    const Color late = eachChannel(share, [=](float x) { return from(0.5f, x); });
    return {std::max(own.r, late.r * std::max(own.g, own.b)),
        std::max(own.g, late.g * std::max(own.r, own.b)),
        std::max(own.b, late.b * std::max(own.r, own.g))};
}

// Clipped light of one color comes from the two others: white stays white, and a lamp keeps its
// color. Green lies between red and blue, as in most lights; blue goes on from red over green,
// which keeps clipped skies from turning cyan. Red and blue may change places. Good for the first
// two.
[[gnu::always_inline]] inline Color restored(Color light, Color lost)
{
    const auto [r, g, b] = light;
    const float red = std::max(r, lost.r * std::max(lost.g * b, lost.b * g));
    const float blue = std::max(b, lost.b * std::max(lost.g * r, lost.r * g));
    const float green = std::max(g, lost.g * std::sqrt(std::max(red * blue, 0.f)));
    const float slope = std::min(green / std::max(b, 1e-6f), 1.3f);
    return {std::max(red, lost.r * (1 - lost.b) * green * slope), green, blue};
}

// What belongs to the neighbors of a pixel, taken together by some function of two.
template <class F> struct Around {
    float inRow, inColumn, diagonal;

    [[gnu::always_inline]] Around(
        const float* above, const float* row, const float* below, int x, F joined)
        : inRow(joined(row[x - 1], row[x + 1]))
        , inColumn(joined(above[x], below[x]))
        , diagonal(joined(joined(above[x - 1], above[x + 1]), joined(below[x - 1], below[x + 1])))
    {
    }
};

// Done before the colors are brought together, else a colored rim would run around bright windows.
// The two other colors are the brightest that the pixels around have.
inline void restoreRow(const RowKind& kind, const float* above, const float* row,
    const float* below, int count, float* to)
{
    const auto greatest = [](float a, float b) { return std::max(a, b); };
    const Color perFull{1 / kind.full.r, 1 / kind.full.g, 1 / kind.full.b};
#pragma GCC ivdep
    for (int x = 1; x < count - 1; ++x) {
        const bool isGreen = (x & 1) == kind.greenSide;
        const Around around(above, row, below, x, greatest);
        const Color light = isGreen
            ? Color{around.inRow, row[x], around.inColumn}
            : Color{row[x], greatest(around.inRow, around.inColumn), around.diagonal};
        const Color better = restored(light, lossOf(light * perFull));
        to[x] = isGreen ? better.g : better.r;
    }
    to[0] = row[0];
    to[count - 1] = row[count - 1];
}

// Beside clipped blue the green of a blue lamp catches up and would make it cyan. So red comes
// along, and the lamp fades to white. Skies have enough red of their own. The darkest pixels around
// count, else a dark pole would get a red rim.
inline void addRedBesideBlue(const RowKind& kind, const float* above, const float* row,
    const float* below, int count, float* to)
{
    const auto least = [](float a, float b) { return std::min(a, b); };
    const float perGreen = 1 / kind.full.g, perBlue = 1 / kind.full.b;
#pragma GCC ivdep
    for (int x = 1; x < count - 1; ++x) {
        const Around around(above, row, below, x, least);
        const float green = least(around.inRow, around.inColumn);
        const float share = smoothstep(0.35f, 0.9f, green * perGreen)
            * smoothstep(nearlyClippedFrom, 1, around.diagonal * perBlue);
        const float missing = std::max(0.72f * green - to[x], 0.f);
        to[x] += (x & 1) == kind.greenSide ? 0 : share * missing;
    }
}
