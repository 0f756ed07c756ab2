#pragma once

#include "light/whiteBalance.h"

// How a sensor sees colors, measured under one lamp or two.
struct SensorColors {
    Matrix sensorFromXYZ[2];
    double kelvin[2] = {6500, 6500};

    Matrix sensorFromXYZAt(double temperature) const; // between the two, beyond them the nearer

    // The light under which the sensor answers so to white. None for what is no lamp's light.
    std::optional<WhitePoint> whitePointOf(Color answerToWhite) const;

    // For what the sensor sees, divided by its answer to white. Keeps white white.
    Matrix workingFromBalanced(Color answerToWhite) const;
};

// Kelvin of a lamp by its EXIF number; 0 when unknown.
double kelvinOfLamp(int lightSource);

// Between two lamps, 0 at the first. Colors change evenly with the inverse of the temperature.
double shareOfSecond(const double (&kelvin)[2], double temperature);

Matrix mix(const Matrix& a, const Matrix& b, double share);

// Such matrices are a little off. Scales the rows so that white becomes exactly white.
Matrix keepingWhite(Matrix matrix);
