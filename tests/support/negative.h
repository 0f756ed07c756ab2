#pragma once

#include "tiffBytes.h"

#include <array>

// Photographs as a camera leaves them: a sensor with red, green and blue behind each other.
namespace negative {

constexpr int black = 512, white = 16383;
constexpr std::array<double, 3> neutral = {0.5, 1, 0.6}; // the sensor's answer to white

// The sensor sees the colors of sRGB, but for its answer to white.
inline TiffEntries entries(int width, int height)
{
    const double fromXYZ[3][3]
        = {{3.2405, -1.5371, -0.4985}, {-0.9693, 1.8760, 0.0416}, {0.0556, -0.2040, 1.0572}};
    std::vector<double> matrix;
    for (int row = 0; row < 3; ++row)
        for (const double share : fromXYZ[row])
            matrix.push_back(share * neutral[row]);
    using T = TiffEntry;
    return {{254, {T::Number, {0}}}, {256, {T::Number, {double(width)}}},
        {257, {T::Number, {double(height)}}}, {258, {T::Word, {16}}}, {259, {T::Word, {1}}},
        {262, {T::Word, {32803}}}, {271, tiffText("Synthetic")}, {272, tiffText("Small One")},
        {274, {T::Word, {1}}}, {277, {T::Word, {1}}}, {278, {T::Number, {double(height)}}},
        {33421, {T::Word, {2, 2}}}, {33422, {T::Byte, {0, 1, 1, 2}}},
        {50706, {T::Byte, {1, 4, 0, 0}}}, {50708, tiffText("Synthetic Small One")},
        {50714, {T::Word, {black}}}, {50717, {T::Word, {white}}}, {50721, {T::Signed, matrix}},
        {50728, {T::Fraction, {neutral.begin(), neutral.end()}}}, {50778, {T::Word, {21}}}};
}

// What the pixel at this place makes of linear sRGB light; full: where it holds no more.
inline quint16 number(int x, int y, const std::array<double, 3>& light, double full = 1)
{
    const int color = (x & 1) + (y & 1);
    return quint16(black + std::min(light[color] * neutral[color], full) * (white - black) + 0.5);
}

}
