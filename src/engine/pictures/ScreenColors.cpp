#include "pictures/ScreenColors.h"

#include "pictures/ValueCurve.h"
#include "pictures/lcms.h"

// ---- making the tables

namespace {

// Between linear light of the working colors and the values of a screen, whose darkest black stands
// for black: else the shadows below it would be one.
class Conversion {
public:
    explicit Conversion(cmsHPROFILE screen)
    {
        constexpr float workingColors[]
            = {0.708f, 0.292f, 0.170f, 0.797f, 0.131f, 0.046f, 0.3127f, 0.3290f};
        const ProfileHandle light = makeProfileOfLight(workingColors);
        const auto transform = [](cmsHPROFILE from, cmsHPROFILE to) {
            return TransformHandle(cmsCreateTransform(from, TYPE_RGB_FLT, to, TYPE_RGB_FLT,
                INTENT_RELATIVE_COLORIMETRIC,
                cmsFLAGS_BLACKPOINTCOMPENSATION | cmsFLAGS_NOOPTIMIZE | cmsFLAGS_NOCACHE));
        };
        m_toScreen = transform(light.get(), screen);
        m_fromScreen = transform(screen, light.get());
    }

    bool isPossible() const { return m_toScreen && m_fromScreen; }

    void toScreen(std::vector<Color>& colors) const
    {
        cmsDoTransform(m_toScreen.get(), colors.data(), colors.data(), colors.size());
        for (Color& color : colors)
            color = eachChannel(color, fromBlackToWhite);
    }
    Color fromScreen(Color color) const
    {
        cmsDoTransform(m_fromScreen.get(), &color, &color, 1);
        return color;
    }

private:
    TransformHandle m_toScreen, m_fromScreen;
};

}

static Matrix matrixOfColumns(Color a, Color b, Color c)
{
    return {{{a.r, b.r, c.r}, {a.g, b.g, c.g}, {a.b, b.b, c.b}}};
}

// Light of the screen's primaries, which together give white, as working light.
static std::optional<Matrix> readPrimaries(const Conversion& conversion)
{
    const Color red = conversion.fromScreen({1, 0, 0}), green = conversion.fromScreen({0, 1, 0}),
                blue = conversion.fromScreen({0, 0, 1});
    const Color shares = matrixOfColumns(red, green, blue).inverted() * Color{1, 1, 1};
    if (!(smallest(shares) > 0.5f && largest(shares) < 2)) // no screen, or damaged
        return {};
    return matrixOfColumns(red * shares.r, green * shares.g, blue * shares.b);
}

static std::vector<Color> makeCurves(const Conversion& conversion)
{
    std::vector<Color> greys;
    for (int step = 0; step <= ScreenColors::stepsOfCurves; ++step) {
        const float light = exactlyDecoded(float(step) / ScreenColors::stepsOfCurves);
        greys.push_back({light, light, light});
    }
    conversion.toScreen(greys);
    for (size_t step = 1; step < greys.size(); ++step) // measured ones may stumble
        greys[step] = {std::max(greys[step].r, greys[step - 1].r),
            std::max(greys[step].g, greys[step - 1].g), std::max(greys[step].b, greys[step - 1].b)};
    greys.push_back(greys.back()); // white may be a hair above 1
    return greys;
}

static float placeInCurve(const std::vector<Color>& curves, float Color::*channel, float value)
{
    const auto above = std::ranges::lower_bound(curves, value, {}, channel);
    if (above == curves.begin())
        return 0;
    if (above == curves.end())
        return 1;
    const float low = (*(above - 1)).*channel, high = (*above).*channel;
    return (float(above - curves.begin() - 1) + (value - low) / (high - low))
        / ScreenColors::stepsOfCurves;
}

static std::vector<Color> nodesOfTable(int nodes)
{
    const float last = float(nodes - 1);
    std::vector<Color> table;
    for (int blue = 0; blue < nodes; ++blue)
        for (int green = 0; green < nodes; ++green)
            for (int red = 0; red < nodes; ++red)
                table.push_back({red / last, green / last, blue / last});
    return table;
}

static void measureTable(std::vector<Color>& table, const Conversion& conversion,
    const Matrix& workingFromLight, const std::vector<Color>& curves)
{
    std::vector<Color> measured;
    for (const Color& node : table)
        measured.push_back(workingFromLight * exactlyDecoded(node));
    conversion.toScreen(measured);
    for (size_t i = 0; i < table.size(); ++i)
        if (smallest(table[i]) < largest(table[i])) // greys are left to the curves
            table[i] = {placeInCurve(curves, &Color::r, measured[i].r),
                placeInCurve(curves, &Color::g, measured[i].g),
                placeInCurve(curves, &Color::b, measured[i].b)};
}

static bool isMeasured(cmsHPROFILE profile)
{
    return std::ranges::any_of(std::array{cmsSigBToA0Tag, cmsSigBToA1Tag, cmsSigBToD1Tag},
        [&](cmsTagSignature tag) { return cmsIsTag(profile, tag); });
}

ScreenColors::Ref ScreenColors::fromICC(const QByteArray& icc)
{
    const auto known = ColorProfile::fromICC(icc);
    if (!known || known == ColorProfile::sRGB())
        return {};
    const ProfileHandle profile(cmsOpenProfileFromMem(icc.constData(), icc.size()));
    if (cmsGetColorSpace(profile.get()) != cmsSigRgbData)
        return {};
    const Conversion conversion(profile.get());
    const auto workingFromLight
        = conversion.isPossible() ? readPrimaries(conversion) : std::nullopt;
    if (!workingFromLight)
        return {};

    auto result = std::make_shared<ScreenColors>();
    result->m_profile = known;
    result->m_lightFromWorking = workingFromLight->inverted();
    result->m_curves = makeCurves(conversion);
    result->m_nodes = isMeasured(profile.get()) ? 33 : 2;
    result->m_table = nodesOfTable(result->m_nodes);
    if (isMeasured(profile.get()))
        measureTable(result->m_table, conversion, *workingFromLight, result->m_curves);
    return result;
}

// ---- using them

VECTORIZED static void toLightOfScreen(Tile& tile, Matrix lightFromWorking)
{
    forEachPixel(tile, [=](Color value) {
        return eachChannel(lightFromWorking * exactlyDecoded(value),
            [](float light) { return exactlyEncoded(fromBlackToWhite(light)); });
    });
}

// Mixes four corners around each color: the way from the lowest to the highest one goes first along
// the largest share and last along the smallest.
VECTORIZED static void throughTable(Tile& tile, const Color* table, int nodes)
{
    forEachPixel(tile, [=](Color value) {
        const Color place = value * float(nodes - 1);
        const auto below = [=](float x) { return std::min(int(x), nodes - 2); };
        const int red = below(place.r), green = below(place.g), blue = below(place.b);
        const float r = place.r - float(red), g = place.g - float(green), b = place.b - float(blue);
        const float high = std::max(r, std::max(g, b)), low = std::min(r, std::min(g, b));
        const float middle = r + g + b - high - low;

        const int up = nodes, deep = nodes * nodes;
        const int first = r == high ? 1 : g == high ? up : deep;
        const int last = b == low ? deep : g == low ? up : 1;
        const int corner = red + up * green + deep * blue, opposite = corner + 1 + up + deep;
        return table[corner] * (1 - high) + table[corner + first] * (high - middle)
            + table[opposite - last] * (middle - low) + table[opposite] * low;
    });
}

// Nothing is clipped here, since a branch for each color would cost more than all the rest.
VECTORIZED static void throughCurves(Tile& tile, const Color* curves)
{
    forEachPixel(tile, [=](Color value) {
        const auto at = [=](float x, float Color::*channel) {
            const float place = x * ScreenColors::stepsOfCurves;
            const int step = int(place);
            return mix(curves[step].*channel, curves[step + 1].*channel, place - float(step));
        };
        return Color{at(value.r, &Color::r), at(value.g, &Color::g), at(value.b, &Color::b)};
    });
}

void ScreenColors::fromWorking(Tile& tile) const
{
    toLightOfScreen(tile, m_lightFromWorking);
    if (m_nodes > 2)
        throughTable(tile, m_table.data(), m_nodes);
    throughCurves(tile, m_curves.data());
}
