#pragma once

#include "editors/KXFilterSettings.h"
#include "tools/KXBaseSettings.h"

#include <array>

inline constexpr char KXDodgeBurnStateDidChangeNotification[]
    = "KXDodgeBurnStateDidChangeNotification";
inline constexpr char KXDodgeBurnStrengthDidChangeNotification[]
    = "KXDodgeBurnStrengthDidChangeNotification";

inline constexpr SliderValues kKXDodgeBurnBrushRadiusValues{5, 200, 35};
inline constexpr SliderValues kKXDodgeBurnStrengthValues{1, 100, 50};
inline constexpr SliderValues kKXDodgeBurnSoftnessValues{0, 100, 100};

// Three brushes, to lighten (dodge), to darken (burn) and to undo both. Each keeps its own values.
//
// The light lies in the layers inside the filter: a white one and, over it, a black one. Where the
// mask of the black one is half open, both make the gray that changes nothing.
class KXDodgeBurnSettings : public KXFilterSettings, public KXBaseSettings {
public:
    enum State { Erase, Dodge, Burn };

    KXDodgeBurnSettings();

    State state() const { return m_state; } // whose values the others are
    void setState(State state); // announced each time
    double strength() const { return opacity(); } // percent
    void setStrength(double strength) { setOpacity(strength); }

    // One step is one press of a key: 5 percent. Not while erasing.
    void changeStrengthWithStep(double step);
    void changeWithShift(double step) override { changeStrengthWithStep(step); }
    bool isMinWithShift() const override;
    bool isMaxWithShift() const override;
    void resetSettings() override;

    bool isEraseBrush() const override { return m_state == Erase; }

    // ---- the layers; `layer` holds both, and is off until something is painted

    KXLayer::Ref dodgeBurnLayer() const; // the black one; null once the filter has gone
    void prepareDodgeLayer(); // for a stroke: all is on, and there is a mask

private:
    struct Brush {
        double radius = 50, strength = 50, softness = 100;
    };
    Brush brush() const { return {brushRadius(), strength(), softness()}; }
    void use(const Brush& brush);

    BrushCursorType cursorType() const override;
    void brushRadiusDidChange() override;
    void softnessDidChange() override { brushRadiusDidChange(); }
    void opacityDidChange() override;

    std::array<Brush, 3> m_brushes; // by state, but for the one in use
    State m_state = Dodge;
};
