#include "light/blending.h"

#include "light/Color.h"

#include <iterator>

// b is below, s above, both within 0 to 1.

static float multiplied(float b, float s) { return b * s; }
static float burnt(float b, float s) { return 1 - std::min(1.f, (1 - b) / std::max(s, 1e-6f)); }
static float darker(float b, float s) { return std::min(b, s); }
static float screened(float b, float s) { return b + s - b * s; }
static float lighter(float b, float s) { return std::max(b, s); }
static float hardLit(float b, float s)
{
    return s <= 0.5f ? multiplied(b, 2 * s) : screened(b, 2 * s - 1);
}
static float overlaid(float b, float s) { return hardLit(s, b); }
static float softLit(float b, float s)
{
    const float lifted = b <= 0.25f ? ((16 * b - 12) * b + 4) * b : std::sqrt(b);
    return b + (2 * s - 1) * (s <= 0.5f ? b * (1 - b) : lifted - b);
}
static float difference(float b, float s) { return std::abs(b - s); }
static float subtracted(float b, float s) { return std::max(0.f, b - s); }

static float luminosityOf(Color c) { return 0.3f * c.r + 0.59f * c.g + 0.11f * c.b; }
static float saturationOf(Color c) { return largest(c) - smallest(c); }

// Colors that this pushes beyond 0 or 1 move towards grey until they fit.
static Color withLuminosity(Color c, float luminosity)
{
    const float difference = luminosity - luminosityOf(c);
    const Color moved = c + Color{difference, difference, difference};
    const float aboveBlack = luminosity / std::max(luminosity - smallest(moved), 1e-6f);
    const float belowWhite = (1 - luminosity) / std::max(largest(moved) - luminosity, 1e-6f);
    const Color grey{luminosity, luminosity, luminosity};
    return grey + (moved - grey) * std::min(1.f, std::min(aboveBlack, belowWhite));
}

static Color withSaturation(Color c, float saturation)
{
    const float low = smallest(c);
    return (c - Color{low, low, low}) * (saturation / std::max(saturationOf(c), 1e-6f));
}

static Color withHueOf(Color b, Color s)
{
    return withLuminosity(withSaturation(s, saturationOf(b)), luminosityOf(b));
}
static Color withColorOf(Color b, Color s) { return withLuminosity(s, luminosityOf(b)); }
static Color withLuminosityOf(Color b, Color s) { return withLuminosity(b, luminosityOf(s)); }

// White gives less light than black takes, since bright skin soon looks flat. Light bends towards
// white, and what is bright sinks less, so that shade isn't grey. The channel between the weakest
// and the strongest keeps its place between them.
static Color withPaintedLight(Color b, Color s)
{
    const float stops = (s.g > 0.5f ? 3.5f : 5) * (s.g - 0.5f);
    const float factor = fastExp2(stops * (1 / 2.2f)); // of display values
    const float more = std::max(factor, 1.f) - 1;
    const float less = std::min(factor, 1.f) * (1 - 0.22f * std::min(stops, 0.f)) - 1;
    const auto relit = [=](float x) { return factor * x / (1 + (less + more * x) * x); };
    const float low = smallest(b), high = largest(b), lowest = relit(low);
    const float spread = (relit(high) - lowest) / std::max(high - low, 1e-6f);
    return eachChannel(b, [=](float x) { return lowest + spread * (x - low); });
}

template <float mixed(float, float)> Color eachChannelOf(Color b, Color s)
{
    return {mixed(b.r, s.r), mixed(b.g, s.g), mixed(b.b, s.b)};
}

// One row of pixels.
struct BlendRow {
    float* below[3];
    const float* above[3];
    const float* coverage; // or null
    float amount;
    int count;
};

template <class Change> [[gnu::always_inline]] inline void mixIn(const BlendRow& row, Change change)
{
    float* __restrict r = row.below[0];
    float* __restrict g = row.below[1];
    float* __restrict b = row.below[2];
    const auto mixPixel = [&](int x, float share) {
        const Color below{r[x], g[x], b[x]};
        const Color above{row.above[0][x], row.above[1][x], row.above[2][x]};
        const Color result = below + change(below, above) * share;
        r[x] = result.r;
        g[x] = result.g;
        b[x] = result.b;
    };
    if (row.coverage) {
#pragma GCC ivdep
        for (int x = 0; x < row.count; ++x)
            mixPixel(x, row.amount * row.coverage[x]);
    } else {
#pragma GCC ivdep
        for (int x = 0; x < row.count; ++x)
            mixPixel(x, row.amount);
    }
}

// The part of light beyond 0 and 1 stays as it is below, and is cut off above.
template <Color mixed(Color, Color)>
[[gnu::always_inline]] inline void mixClosed(const BlendRow& row)
{
    // Inlined early, else whole colors pass through memory and the loop is ten times slower.
    mixIn(
        row, [](Color below, Color above) __attribute__((always_inline)) {
            const auto closed = [](float v) { return clamped(v); };
            const Color b = eachChannel(below, closed);
            return mixed(b, eachChannel(above, closed)) - b;
        });
}

VECTORIZED static void blendRow(const BlendRow& row, BlendMode mode)
{
    switch (mode) {
    case BlendMode::Normal:
        return mixIn(row, [](Color below, Color above) { return above - below; });
    case BlendMode::Multiply:
        return mixClosed<eachChannelOf<multiplied>>(row);
    case BlendMode::ColorBurn:
        return mixClosed<eachChannelOf<burnt>>(row);
    case BlendMode::Darken:
        return mixClosed<eachChannelOf<darker>>(row);
    case BlendMode::Screen:
        return mixClosed<eachChannelOf<screened>>(row);
    case BlendMode::Lighten:
        return mixClosed<eachChannelOf<lighter>>(row);
    case BlendMode::Overlay:
        return mixClosed<eachChannelOf<overlaid>>(row);
    case BlendMode::SoftLight:
        return mixClosed<eachChannelOf<softLit>>(row);
    case BlendMode::HardLight:
        return mixClosed<eachChannelOf<hardLit>>(row);
    case BlendMode::Difference:
        return mixClosed<eachChannelOf<difference>>(row);
    case BlendMode::Subtract:
        return mixClosed<eachChannelOf<subtracted>>(row);
    case BlendMode::Hue:
        return mixClosed<withHueOf>(row);
    case BlendMode::Color:
        return mixClosed<withColorOf>(row);
    case BlendMode::Luminosity:
        return mixClosed<withLuminosityOf>(row);
    case BlendMode::PaintedLight:
        return mixClosed<withPaintedLight>(row);
    }
}

void blendOver(std::array<cv::Mat, 3>& below, const std::array<cv::Mat, 3>& above,
    const cv::Mat* coverage, float amount, BlendMode mode)
{
    for (int y = 0; y < below[0].rows; ++y)
        blendRow({{below[0].ptr<float>(y), below[1].ptr<float>(y), below[2].ptr<float>(y)},
                     {above[0].ptr<float>(y), above[1].ptr<float>(y), above[2].ptr<float>(y)},
                     coverage ? coverage->ptr<float>(y) : nullptr, amount, below[0].cols},
            mode);
}

BlendMode blendModeNamed(std::string_view identifier)
{
    const auto found
        = std::find(std::begin(blendModeIdentifiers), std::end(blendModeIdentifiers), identifier);
    return found == std::end(blendModeIdentifiers) ? BlendMode::Normal
                                                   : BlendMode(found - blendModeIdentifiers);
}
