#pragma once

#include "basics/Result.h"
#include "effects/Effect.h"
#include "light/HueTable.h"
#include "light/SensorColors.h"

// How a camera's colors are to look, as makers and photographers write it into DCP files.
class CameraProfile {
public:
    static constexpr qint64 largestFile = 64 << 20; // bytes; real ones have less than a megabyte
    static Result<CameraProfile> read(const QString& path);

    // For the linear light of a camera file in working colors.
    TileWork workFor(const PictureInfo& picture) const;

    // Display light, 0 to 1, for evenly spaced light from 0 to 1. Empty when the profile has none.
    const std::vector<float>& toneCurve() const { return m_toneCurve; }

private:
    // Measured under one lamp or two.
    struct Lamp {
        double kelvin = 6500;
        std::optional<Matrix> sensorFromXYZ;
        std::optional<Matrix> XYZFromBalanced; // white is D50 there
        HueTable table;
    };

    double shareOfSecondLamp(double temperature) const;
    Matrix workingFromBalanced(const PictureInfo& picture) const;

    std::vector<Lamp> m_lamps; // at least one
    HueTable m_look;
    std::vector<float> m_toneCurve;
    float m_exposure = 0; // stops
};

// Both do nothing, or are empty, for an empty path or a damaged profile: the built-in one holds.
TileWork cameraProfileWork(const QString& path, const PictureInfo& picture);
std::vector<float> cameraProfileToneCurve(const QString& path);
