#include "light/whiteBalance.h"

// Chromaticity of CIE 1960.
struct Chromaticity {
    double u = 0, v = 0;
};

constexpr double coldest = 2000, hottest = 25000; // kelvin
constexpr double tintUnits = 3000; // in one of chromaticity
constexpr double strongestTint = 150;

double kelvinOfSlider(double value, bool reverse)
{
    constexpr double ratio = 37. / 9, scale = 8.325e7 / 14000; // the ends are 2000 and 25000
    if (reverse)
        return 100 * std::log((value - 6500) / scale + 1) / std::log(ratio);
    return (std::pow(ratio, value / 100) - 1) * scale + 6500;
}

double percentsTint(double tint, bool forward) { return forward ? tint / 1.5 : tint * 1.5; }

// The rational fit of "Fast algorithms to calculate correlated colour temperature".
static Chromaticity ofGlowingBody(double kelvin)
{
    const double t = kelvin, tt = t * t;
    return {(0.860117757 + 1.54118254e-4 * t + 1.28641212e-7 * tt)
            / (1 + 8.42420235e-4 * t + 7.08145163e-7 * tt),
        (0.317398726 + 4.22806245e-5 * t + 4.20481691e-8 * tt)
            / (1 - 2.89741816e-5 * t + 1.61456053e-7 * tt)};
}

// Of length 1, towards hotter bodies.
static Chromaticity directionOfLine(double kelvin)
{
    const Chromaticity colder = ofGlowingBody(kelvin * 0.999),
                       hotter = ofGlowingBody(kelvin * 1.001);
    const double u = hotter.u - colder.u, v = hotter.v - colder.v;
    const double length = std::hypot(u, v);
    return {u / length, v / length};
}

static Color XYZOf(WhitePoint white)
{
    const Chromaticity body = ofGlowingBody(white.temperature);
    const Chromaticity line = directionOfLine(white.temperature);
    const double distance = white.tint / tintUnits;
    const double u = body.u + line.v * distance, v = body.v - line.u * distance;
    return {float(1.5 * u / v), 1, float((4 - u - 10 * v) / (2 * v))};
}

// Linear Bradford: light of one color becomes that of another.
static Matrix adaptation(Color fromXYZ, Color toXYZ)
{
    constexpr Matrix bradford{
        {{0.8951f, 0.2664f, -0.1614f}, {-0.7502f, 1.7135f, 0.0367f}, {0.0389f, -0.0685f, 1.0296f}}};
    const Color from = bradford * fromXYZ, to = bradford * toXYZ;
    const Matrix scale{{{to.r / from.r, 0, 0}, {0, to.g / from.g, 0}, {0, 0, to.b / from.b}}};
    return bradford.inverted() * scale * bradford;
}

Matrix balanceOf(WhitePoint white)
{
    return workingFromXYZ * adaptation(XYZOf(white), XYZOf({})) * XYZFromWorking;
}

std::optional<WhitePoint> whitePointOf(Color light)
{
    // Grey lies a little beside the line; here it stands for a body of 6500 kelvin.
    const Color grey = XYZFromWorking * Color{1, 1, 1};
    const Color XYZ = adaptation(grey, XYZOf({})) * (XYZFromWorking * light);
    const double sum = XYZ.r + 15 * XYZ.g + 3 * XYZ.b;
    if (XYZ.g < 0.002f || !(sum > 0))
        return {};
    const Chromaticity color{4 * XYZ.r / sum, 6 * XYZ.g / sum};

    double low = coldest, high = hottest;
    for (int i = 0; i < 40; ++i) {
        const double middle = (low + high) / 2;
        const Chromaticity body = ofGlowingBody(middle), line = directionOfLine(middle);
        const bool isHotter = (color.u - body.u) * line.u + (color.v - body.v) * line.v > 0;
        (isHotter ? low : high) = middle;
    }
    const Chromaticity body = ofGlowingBody(low), line = directionOfLine(low);
    const double tint = tintUnits * ((color.u - body.u) * line.v - (color.v - body.v) * line.u);
    if (std::abs(tint) > strongestTint)
        return {};
    return WhitePoint{low, tint};
}
