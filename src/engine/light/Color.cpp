#include "light/Color.h"

Matrix operator*(const Matrix& a, const Matrix& b)
{
    Matrix product;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            product.m[row][column] = a.m[row][0] * b.m[0][column] + a.m[row][1] * b.m[1][column]
                + a.m[row][2] * b.m[2][column];
    return product;
}

Matrix Matrix::inverted() const
{
    const auto minor = [this](int row, int column) {
        const int r1 = (row + 1) % 3, r2 = (row + 2) % 3, c1 = (column + 1) % 3,
                  c2 = (column + 2) % 3;
        return double(m[r1][c1]) * m[r2][c2] - double(m[r1][c2]) * m[r2][c1];
    };
    const double determinant
        = m[0][0] * minor(0, 0) + m[0][1] * minor(0, 1) + m[0][2] * minor(0, 2);
    Matrix inverse;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            inverse.m[row][column] = float(minor(column, row) / determinant);
    return inverse;
}

Color linearColorOfHue(float hue, float saturation, float brightness)
{
    const auto channel = [&](float offset) {
        const float k = std::fmod(hue / 60 + offset + 12, 6.f);
        const float share = clamped(std::min(k, 4 - k));
        return decoded(brightness * (1 - saturation * share));
    };
    return workingFromSRGB * Color{channel(5), channel(3), channel(1)};
}
