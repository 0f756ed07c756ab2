#pragma once

#include <algorithm>
#include <bit>
#include <cmath>

// Mathematics that the compiler turns into vector instructions: no branches, no tables, no calls.
// Good to about 1e-6 of the result, which is far below what a picture can show.

// In front of a function with a loop over pixels: it is compiled for several generations of
// processors, and the best one for this machine runs. Everything it calls is built into it.
#ifdef __SANITIZE_THREAD__ // can't start a program with versions of a function
#define VECTORIZED
#else
#define VECTORIZED                                                                                 \
    __attribute__((flatten, target_clones("arch=x86-64-v4", "arch=x86-64-v3", "default")))
#endif

inline float fastLog2(float x) // x > 0
{
    const int bits = std::bit_cast<int>(x);
    const int exponent = (bits - 0x3f3504f3) >> 23;
    const float m = std::bit_cast<float>(bits - (exponent << 23)) - 1;
    float p = 0.07037683f;
    p = p * m - 0.11514610f;
    p = p * m + 0.11676998f;
    p = p * m - 0.12420141f;
    p = p * m + 0.14249323f;
    p = p * m - 0.16668057f;
    p = p * m + 0.20000714f;
    p = p * m - 0.24999994f;
    p = p * m + 0.33333331f;
    return (m * m * (m * p - 0.5f) + m) * 1.44269504f + float(exponent);
}

inline float fastExp2(float x)
{
    const float limited = std::min(std::max(x, -126.f), 126.f);
    const float whole = std::floor(limited + 0.5f);
    const float f = limited - whole;
    float p = 0.00134004f;
    p = p * f + 0.00967216f;
    p = p * f + 0.05550327f;
    p = p * f + 0.24022228f;
    p = p * f + 0.69314721f;
    p = p * f + 1;
    return std::bit_cast<float>((int(whole) + 127) << 23) * p;
}

inline float fastExp(float x) { return fastExp2(x * 1.44269504f); }

inline float fastPow(float x, float power) // x >= 0
{
    return x > 1e-30f ? fastExp2(fastLog2(std::max(x, 1e-30f)) * power) : 0;
}

inline float fastCubeRoot(float x)
{
    const float a = std::abs(x);
    const int third = int(float(std::bit_cast<int>(a)) * (1 / 3.f)); // of the exponent
    const float y = std::bit_cast<float>(0x54a20000 - third); // nearly 1 / root
    const float y2 = y * y;
    const float z = a * y2 * y; // 0.9 to 1.1
    float p = 0.4577177f;
    p = p * z - 2.33025934f;
    p = p * z + 4.80001255f;
    p = p * z - 5.10676999f;
    p = p * z + 3.17929909f;
    return std::copysign(a * y2 * p, x);
}

inline float fastAtan2(float y, float x) // -π to π
{
    const float ax = std::abs(x), ay = std::abs(y);
    const float a = std::min(ax, ay) / std::max(std::max(ax, ay), 1e-30f);
    const float s = a * a;
    float p = -0.0040540580f;
    p = p * s + 0.0218612288f;
    p = p * s - 0.0559098861f;
    p = p * s + 0.0964200441f;
    p = p * s - 0.1390853351f;
    p = p * s + 0.1994653599f;
    p = p * s - 0.3332985605f;
    p = p * s + 0.9999993329f;
    const float first = p * a;
    const float eighth = ay > ax ? 1.57079637f - first : first;
    const float half = x < 0 ? 3.14159265f - eighth : eighth;
    return y < 0 ? -half : half;
}

inline float fastSin(float x)
{
    const float turns = x * 0.159154943f;
    const float t = (turns - std::floor(turns + 0.5f)) * 6.28318531f; // -π to π
    const float folded = std::abs(t) > 1.57079633f ? std::copysign(3.14159265f, t) - t : t;
    const float s = folded * folded;
    float p = 2.7557319e-6f;
    p = p * s - 1.9841270e-4f;
    p = p * s + 8.3333333e-3f;
    p = p * s - 1.6666667e-1f;
    return folded + folded * s * p;
}

inline float fastCos(float x) { return fastSin(x + 1.57079633f); }
