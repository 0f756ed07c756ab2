/*
 * Turns numbers and transforms into 64-bit keys by folding each value into the key of those before
 * it, so order counts.
 */
#pragma once

#include <QHashFunctions>
#include <QTransform>

#include <cstring>

// Keys stand for values and for chains of work: equal keys mean equal results.

inline quint64 joinedKeys(quint64 first, quint64 second)
{
    quint64 key = first * 0x9e3779b97f4a7c15u + second + 0x632be59bd9b4e019u;
    key = (key ^ (key >> 30)) * 0xbf58476d1ce4e5b9u;
    key = (key ^ (key >> 27)) * 0x94d049bb133111ebu;
    return key ^ (key >> 31);
}

inline quint64 keyOf(double value)
{
    // The bits count, not the value: 0.0 and -0.0 compare equal but get different keys.
    quint64 bits;
    std::memcpy(&bits, &value, sizeof bits);
    return bits;
}

template <class... Values> quint64 keyOfAll(Values... values)
{
    // Integers beyond 2^53 lose low bits in the conversion to double.
    quint64 key = 0;
    ((key = joinedKeys(key, keyOf(double(values)))), ...);
    return key;
}

inline quint64 keyOf(const QTransform& t)
{
    return keyOfAll(
        t.m11(), t.m12(), t.m13(), t.m21(), t.m22(), t.m23(), t.m31(), t.m32(), t.m33());
}
