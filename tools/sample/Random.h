// Well spread random numbers: shuffled Sobol pairs, another shuffle for each pixel and use.
#pragma once

#include <cstdint>
#include <glm/glm.hpp>

// Gives each pixel a repeatable row of number pairs. The seed depends on the pixel and on how many
// pairs were drawn, not on the sample, so the samples of a pixel share one shuffle at each use and
// stay spread against each other. Every sample must therefore draw its numbers in the same order.
class Random {
public:
    Random(uint32_t pixel, uint32_t sample)
        : m_seed(mixed(pixel + 0x9e3779b9u))
        , m_sample(sample)
    {
    }

    glm::vec2 pair()
    {
        m_seed = mixed(m_seed + 0x85ebca6bu);
        const uint32_t index = shuffled(m_sample, m_seed);
        uint32_t second = 0;
        // Index 3 combines 0x80000000 and 0xc0000000 to 0x40000000, or 0.25; its reversed bits
        // give 0.75 for the other number.
        for (uint32_t i = index, v = 1u << 31; i; i >>= 1, v ^= v >> 1)
            second ^= i & 1 ? v : 0;
        return {fraction(shuffled(reversed(index), mixed(m_seed + 1))),
            fraction(shuffled(second, mixed(m_seed + 2)))};
    }
    // Uses up a whole pair.
    float one() { return pair().x; }

private:
    static uint32_t mixed(uint32_t x)
    {
        x = (x ^ (x >> 16)) * 0x7feb352du;
        x = (x ^ (x >> 15)) * 0x846ca68bu;
        return x ^ (x >> 16);
    }
    static uint32_t reversed(uint32_t x)
    {
        x = __builtin_bswap32(x);
        x = ((x >> 4) & 0x0f0f0f0fu) | ((x & 0x0f0f0f0fu) << 4);
        x = ((x >> 2) & 0x33333333u) | ((x & 0x33333333u) << 2);
        return ((x >> 1) & 0x55555555u) | ((x & 0x55555555u) << 1);
    }
    static uint32_t shuffled(uint32_t x, uint32_t seed) // keeps the spread of the sequence
    {
        x = reversed(x) + seed;
        // The factors are even, so a bit changes only by the bits below it, which are the higher
        // ones once reversed.
        x ^= x * 0x6c50b47cu;
        x ^= x * 0xb82f1e52u;
        x ^= x * 0xc7afe638u;
        x ^= x * 0x8d22f6e6u;
        return reversed(x);
    }
    // 24 bits fit a float exactly, so the result stays below 1.
    static float fraction(uint32_t x) { return float(x >> 8) / 16777216.0f; }

    uint32_t m_seed, m_sample;
};
