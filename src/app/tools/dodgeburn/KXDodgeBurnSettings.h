#pragma once

#include "basics/KXWeak.h"
#include "effects/KXFilterSettings.h"
#include "layers/KXLayer.h"
#include "sliders/SliderValues.h"
#include "tools/ToolBrush.h"

#include <array>

inline constexpr char KXDodgeBurnStateDidChangeNotification[]
    = "KXDodgeBurnStateDidChangeNotification";
inline constexpr char KXDodgeBurnStrengthDidChangeNotification[]
    = "KXDodgeBurnStrengthDidChangeNotification";

inline constexpr SliderValues kKXDodgeBurnBrushRadiusValues{5, 200, 35};
inline constexpr SliderValues kKXDodgeBurnStrengthValues{1, 100, 50};
inline constexpr SliderValues kKXDodgeBurnSoftnessValues{0, 100, 100};

// Three brushes, to lighten (dodge), to darken (burn) and to undo both. Each keeps its own values,
// which stop at the ends of their sliders.
class KXDodgeBurnSettings : public KXFilterSettings, public ToolBrush {
public:
    enum State { Erase, Dodge, Burn };

    KXWeak<KXLayer> dodgeBurnLayer; // what is painted on

    State state() const { return m_state; } // whose values the others are
    void setState(State state); // announced each time

    double brushRadius() const override { return m_brushes[m_state].radius; }
    void setBrushRadius(double brushRadius);
    double strength() const { return m_brushes[m_state].strength; } // percent
    void setStrength(double strength);
    double softness() const { return m_brushes[m_state].softness; } // percent, 0 has a hard edge
    void setSoftness(double softness);

    // One step is one press of a key: 6 points, 5 percent, 10 percent.
    void changeBrushRadiusWithStep(double step) override;
    void changeStrengthWithStep(int step); // not while erasing
    void changeSoftnessWithStep(double step) override;
    bool isBrushRadiusMin() const override
    {
        return brushRadius() == kKXDodgeBurnBrushRadiusValues.min;
    }
    bool isBrushRadiusMax() const override
    {
        return brushRadius() == kKXDodgeBurnBrushRadiusValues.max;
    }
    bool isSoftnessMin() const override { return softness() == kKXDodgeBurnSoftnessValues.min; }
    bool isSoftnessMax() const override { return softness() == kKXDodgeBurnSoftnessValues.max; }

private:
    struct Brush {
        double radius = 50, strength = 50, softness = 100;
    };
    std::array<Brush, 3> m_brushes; // by state
    State m_state = Dodge;
};
