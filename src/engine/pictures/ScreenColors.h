#pragma once

#include "pictures/ColorProfile.h"

#include <vector>

// The way of colors onto one screen: light of the screen's own primaries, then a table for what
// these can't describe, then a curve for each channel. Greys pass the curves alone, so that they
// stay neutral and smooth. Immutable, for any thread.
class ScreenColors {
public:
    using Ref = std::shared_ptr<const ScreenColors>; // null stands for a screen that shows sRGB

    // Null also for a profile that is damaged or not of a screen's colors.
    static Ref fromICC(const QByteArray& icc);

    const ColorProfile::Ref& profile() const { return m_profile; }
    void fromWorking(Tile&) const; // from display values to those of the screen, 0 to 1

    // The same for graphics cards. Table and curves take values with the curve of sRGB. In the
    // table red runs fastest and blue slowest; colors between its nodes are mixed along the
    // diagonal.
    static constexpr int stepsOfCurves = 4095;
    const Matrix& lightFromWorking() const { return m_lightFromWorking; }
    const std::vector<Color>& table() const { return m_table; }
    int nodes() const { return m_nodes; } // on each side of the table; 2 change nothing
    const std::vector<Color>& curves() const { return m_curves; } // the last one twice

private:
    ColorProfile::Ref m_profile;
    Matrix m_lightFromWorking;
    int m_nodes = 2;
    std::vector<Color> m_table, m_curves;
};
