#pragma once

#include "light/fast.h"

// The light of one pixel in working colors: red, green and blue with the primaries of Rec.2020 and
// white D65. Filters get display values, 0 to 1 encoded like sRGB. Scene light is linear: 1 is
// diffuse white, and lamps go far beyond it.
struct Color {
    float r = 0, g = 0, b = 0;

    friend Color operator+(Color a, Color b) { return {a.r + b.r, a.g + b.g, a.b + b.b}; }
    friend Color operator-(Color a, Color b) { return {a.r - b.r, a.g - b.g, a.b - b.b}; }
    friend Color operator*(Color a, Color b) { return {a.r * b.r, a.g * b.g, a.b * b.b}; }
    friend Color operator*(Color a, float k) { return {a.r * k, a.g * k, a.b * k}; }
    friend Color operator*(float k, Color a) { return a * k; }
    bool operator==(const Color&) const = default;
};

template <class F> inline Color eachChannel(Color c, F f) { return {f(c.r), f(c.g), f(c.b)}; }

inline float mix(float a, float b, float share) { return a + (b - a) * share; }
inline Color mix(Color a, Color b, float share) { return a + (b - a) * share; }
inline float clamped(float x, float low, float high = 1)
{
    return std::min(std::max(x, low), high);
}
// To 0 to 1. Positive floats are in the order of their bits, and whole numbers take a third of the
// instructions, as there is none among them that is no number.
inline float clamped(float x)
{
    const int bits = std::min(std::max(std::bit_cast<int>(x), 0), std::bit_cast<int>(1.f));
    return std::bit_cast<float>(bits);
}
inline float largest(Color c) { return std::max(c.r, std::max(c.g, c.b)); }
inline float smallest(Color c) { return std::min(c.r, std::min(c.g, c.b)); }

// From 0 at a to 1 at b, without an edge at either; a may be the larger.
inline float smoothstep(float a, float b, float x)
{
    const float t = clamped((x - a) / (b - a));
    return t * t * (3 - 2 * t);
}

struct Matrix {
    float m[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};

    friend Color operator*(const Matrix& a, Color c)
    {
        return {a.m[0][0] * c.r + a.m[0][1] * c.g + a.m[0][2] * c.b,
            a.m[1][0] * c.r + a.m[1][1] * c.g + a.m[1][2] * c.b,
            a.m[2][0] * c.r + a.m[2][1] * c.g + a.m[2][2] * c.b};
    }
    Matrix inverted() const;
};
Matrix operator*(const Matrix& a, const Matrix& b); // first b, then a

// Linear light.
constexpr Matrix workingFromSRGB{{{0.627403896f, 0.329283038f, 0.043313066f},
    {0.069097289f, 0.919540395f, 0.011362316f}, {0.016391439f, 0.088013308f, 0.895595253f}}};
constexpr Matrix sRGBFromWorking{{{1.660491002f, -0.587641139f, -0.072849863f},
    {-0.124550475f, 1.132899897f, -0.008349423f}, {-0.018150763f, -0.100578898f, 1.118729661f}}};
// White is D65 with Y = 1.
constexpr Matrix XYZFromWorking{{{0.636958048f, 0.144616904f, 0.168880975f},
    {0.262700212f, 0.677998072f, 0.059301716f}, {0, 0.028072693f, 1.060985058f}}};
constexpr Matrix workingFromXYZ{{{1.716651188f, -0.355670784f, -0.253366281f},
    {-0.666684352f, 1.616481237f, 0.015768546f}, {0.017639857f, -0.042770613f, 0.942103121f}}};

// The curve of sRGB, odd below 0 and continued above 1. Good to 1e-4, since nearly every effect
// goes through it twice: powers are polynomials of roots here.
inline float encoded(float light)
{
    const float a = std::abs(light);
    const float root = std::sqrt(std::sqrt(a)); // to the power of 5/3
    float p = 0.023225708f;
    p = p * root - 0.14466044f;
    p = p * root + 0.38709533f;
    p = p * root - 0.63059425f;
    p = p * root + 1.2239428f;
    p = p * root + 0.14637792f;
    p = p * root - 0.00538707338f;
    return std::copysign(a <= 0.0031308f ? a * 12.92f : 1.055f * p - 0.055f, light);
}
inline float decoded(float value)
{
    const float a = std::abs(value);
    const float u = (a + 0.055f) * (1 / 1.055f);
    const float root = std::sqrt(u); // to the power of 0.8
    float p = 0.038631186f;
    p = p * root - 0.20840971f;
    p = p * root + 0.47095641f;
    p = p * root - 0.62976843f;
    p = p * root + 1.2876947f;
    p = p * root + 0.0408958234f;
    return std::copysign(a <= 0.04045f ? a * (1 / 12.92f) : u * u * p, value);
}
// The same curve, good to 1e-6, where pictures come in and go out.
inline float exactlyEncoded(float light)
{
    const float a = std::abs(light);
    const float high = 1.055f * fastPow(a, 1 / 2.4f) - 0.055f;
    return std::copysign(a <= 0.0031308f ? a * 12.92f : high, light);
}
inline float exactlyDecoded(float value)
{
    const float a = std::abs(value);
    const float high = fastPow((a + 0.055f) * (1 / 1.055f), 2.4f);
    return std::copysign(a <= 0.04045f ? a * (1 / 12.92f) : high, value);
}

inline Color exactlyEncoded(Color light)
{
    return {exactlyEncoded(light.r), exactlyEncoded(light.g), exactlyEncoded(light.b)};
}
inline Color exactlyDecoded(Color value)
{
    return {exactlyDecoded(value.r), exactlyDecoded(value.g), exactlyDecoded(value.b)};
}

inline Color encoded(Color light) { return {encoded(light.r), encoded(light.g), encoded(light.b)}; }
inline Color decoded(Color value) { return {decoded(value.r), decoded(value.g), decoded(value.b)}; }

// The shoulder that brings scene light onto a display: light stays as it is up to 0.6, then bends
// and reaches 1 at 6.
inline float shoulder(float light)
{
    constexpr float knee = 0.6f, rest = 0.4f, end = 13.5f, q = 1 / (end * end);
    const float t = std::max((light - knee) * (1 / rest), 0.f);
    const float bent = knee + rest * t * (1 + q * t) / (1 + t);
    return light <= knee ? light : std::min(bent, 1.f);
}
inline float shoulderInverted(float light)
{
    constexpr float knee = 0.6f, rest = 0.4f, end = 13.5f, q = 1 / (end * end);
    const float v = clamped((light - knee) * (1 / rest));
    const float t = (v - 1 + std::sqrt((1 - v) * (1 - v) + 4 * q * v)) * (1 / (2 * q));
    return light <= knee ? light : knee + rest * t;
}

// Display values as scene light and back, for what happens to light in the scene or in the lens. A
// finished picture is darkened and brightened by relitLight(), else white is cut out of it.
inline Color opened(Color value)
{
    return eachChannel(value, [](float v) { return shoulderInverted(decoded(v)); });
}
inline Color closed(Color light)
{
    return eachChannel(light, [](float v) { return encoded(shoulder(v)); });
}

inline float luminosity(Color light)
{
    return 0.2627f * light.r + 0.6780f * light.g + 0.0593f * light.b;
}
inline float brightness(Color value) { return encoded(std::max(luminosity(decoded(value)), 0.f)); }

constexpr float darkestStop = -9;
inline float stops(Color light)
{
    return std::max(fastLog2(std::max(luminosity(light), 1e-6f)), darkestStop);
}

// Display values as brightness y and two differences of color.
struct LumaSplit {
    float y = 0, u = 0, v = 0;
};
inline LumaSplit split(Color c) { return {(c.r + 2 * c.g + c.b) / 4, c.r - c.g, c.b - c.g}; }
inline Color joined(LumaSplit s)
{
    const float g = s.y - (s.u + s.v) / 4;
    return {g + s.u, g, g + s.v};
}

// Perceptual color ("A perceptual color space for image processing"), of linear light.
struct OKLab {
    float l = 0, a = 0, b = 0;

    float chroma() const { return std::sqrt(a * a + b * b); }
    float hue() const // degrees, 0 to 360
    {
        const float h = fastAtan2(b, a) * 57.2957795f;
        return h < 0 ? h + 360 : h;
    }
};
inline OKLab toOKLab(Color light)
{
    const float l
        = fastCubeRoot(0.616755787f * light.r + 0.360198399f * light.g + 0.023045813f * light.b);
    const float m
        = fastCubeRoot(0.265133064f * light.r + 0.635839364f * light.g + 0.099027572f * light.b);
    const float s
        = fastCubeRoot(0.100102634f * light.r + 0.203906519f * light.g + 0.695990846f * light.b);
    return {0.2104542553f * l + 0.7936177850f * m - 0.0040720468f * s,
        1.9779984951f * l - 2.4285922050f * m + 0.4505937099f * s,
        0.0259040371f * l + 0.7827717662f * m - 0.8086757660f * s};
}
inline Color fromOKLab(OKLab c)
{
    const auto cube = [](float x) { return x * x * x; };
    const float l = cube(c.l + 0.396337792f * c.a + 0.215803758f * c.b);
    const float m = cube(c.l - 0.105561342f * c.a - 0.063854175f * c.b);
    const float s = cube(c.l - 0.089484182f * c.a - 1.291485538f * c.b);
    return {2.139906735f * l - 1.246389508f * m + 0.106482773f * s,
        -0.884735861f * l + 2.163230980f * m - 0.278495119f * s,
        -0.048573759f * l - 0.454503142f * m + 1.503076901f * s};
}

// A color named by hue (degrees), saturation and brightness (0 to 1) as in a color well.
Color linearColorOfHue(float hue, float saturation, float brightness = 1);

// Red, Orange, Yellow, Green, Aqua, Blue, Purple, Magenta as hues of OKLab.
constexpr float rangeHues[8] = {29, 58, 105, 142, 195, 262, 305, 345};

// How much a hue belongs to each of the eight ranges; its two neighbors share it, sum 1.
struct RangeWeights {
    float weight[8] = {};
};
inline RangeWeights rangesOfHue(float hue)
{
    const float place = hue < rangeHues[0] ? hue + 360 : hue;
    RangeWeights weights{{1}};
    for (int i = 0; i < 8; ++i) { // on the way from one range to the next
        const float width = (i < 7 ? rangeHues[i + 1] : rangeHues[0] + 360) - rangeHues[i];
        const float t = clamped((place - rangeHues[i]) * (1 / width));
        const float share = t * t * (3 - 2 * t);
        weights.weight[i] -= share;
        weights.weight[(i + 1) % 8] += share;
    }
    return weights;
}
