#include "light/SensorColors.h"

double kelvinOfLamp(int lightSource)
{
    switch (lightSource) {
    case 1: // daylight
    case 4: // flash
    case 9: // fine weather
    case 20: // D55
        return 5500;
    case 2: // fluorescent
    case 14: // cool white fluorescent
        return 4150;
    case 3: // tungsten
    case 17: // standard light A
        return 2856;
    case 10: // cloudy
    case 12: // daylight fluorescent
    case 21: // D65
        return 6504;
    case 11: // shade
    case 22: // D75
        return 7504;
    case 13: // day white fluorescent
    case 23: // D50
        return 5003;
    case 15: // white fluorescent
        return 3450;
    case 18: // standard light B
        return 4874;
    case 19: // standard light C
        return 6774;
    case 24: // studio tungsten
        return 3200;
    }
    return 0;
}

double shareOfSecond(const double (&kelvin)[2], double temperature)
{
    const double first = 1 / kelvin[0], second = 1 / kelvin[1];
    return first == second ? 0 : std::clamp((1 / temperature - first) / (second - first), 0.0, 1.0);
}

Matrix mix(const Matrix& a, const Matrix& b, double share)
{
    Matrix mixed;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            mixed.m[row][column] = mix(a.m[row][column], b.m[row][column], float(share));
    return mixed;
}

Matrix keepingWhite(Matrix matrix)
{
    for (auto& row : matrix.m) {
        const float white = row[0] + row[1] + row[2];
        for (float& share : row)
            share /= white;
    }
    return matrix;
}

Matrix SensorColors::sensorFromXYZAt(double temperature) const
{
    return mix(sensorFromXYZ[0], sensorFromXYZ[1], shareOfSecond(kelvin, temperature));
}

std::optional<WhitePoint> SensorColors::whitePointOf(Color answerToWhite) const
{
    WhitePoint white; // repeated, because matrix and white point depend on each other
    for (int i = 0; i < 10; ++i) {
        const Matrix XYZFromSensor = sensorFromXYZAt(white.temperature).inverted();
        const Color light = workingFromXYZ * (XYZFromSensor * answerToWhite);
        const auto found = ::whitePointOf(light * (1 / std::max(luminosity(light), 1e-6f)));
        if (!found)
            return {};
        white = *found;
    }
    return white;
}

Matrix SensorColors::workingFromBalanced(Color answerToWhite) const
{
    const auto white = whitePointOf(answerToWhite);
    if (!white) // as if in daylight
        return keepingWhite(sensorFromXYZAt(6500) * XYZFromWorking).inverted();

    const Color c = answerToWhite;
    const Matrix sensorFromBalanced{{{c.r, 0, 0}, {0, c.g, 0}, {0, 0, c.b}}};
    return keepingWhite(balanceOf(*white) * workingFromXYZ
        * sensorFromXYZAt(white->temperature).inverted() * sensorFromBalanced);
}
