#pragma once

#include "layers/SliderValues.h"
#include "models/KXAbstractModel.h"

// The round brush of a tool that paints. Values beyond the ends of their sliders stop there.
class KXBaseSettings : public KXAbstractModel {
public:
    static constexpr SliderValues sizeValues{5, 200, 50};
    static constexpr SliderValues softnessValues{0, 100, 100};
    static constexpr SliderValues opacityValues{0, 100, 100};

    double brushRadius() const { return m_brushRadius; } // view points; controls show the diameter
    void setBrushRadius(double brushRadius);
    double softness() const { return m_softness; } // percent, 0 has a hard edge
    void setSoftness(double softness);
    double opacity() const { return m_opacity; } // percent
    void setOpacity(double opacity);
    void resetSettings(); // these three

    // One step is one press of a key: 6 points, 10 percent and 1 percent.
    void changeBrushRadiusWithStep(double step);
    void changeSoftnessWithStep(double step);
    void changeOpacityWithStep(double step);
    bool isSoftnessMin() const { return m_softness == softnessValues.min; }
    bool isSoftnessMax() const { return m_softness == softnessValues.max; }

    // Whether the pressure of a pen scales the stroke.
    bool penAdjustRadius() const { return m_penAdjustRadius; }
    void setPenAdjustRadius(bool adjusts) { m_penAdjustRadius = adjusts; }
    bool penAdjustOpacity() const { return m_penAdjustOpacity; }
    void setPenAdjustOpacity(bool adjusts) { m_penAdjustOpacity = adjusts; }

    virtual bool isEraseBrush() const = 0; // strokes take away instead of adding

protected:
    virtual void brushRadiusDidChange() = 0;
    virtual void softnessDidChange() = 0;
    virtual void opacityDidChange() = 0;

private:
    double m_brushRadius = sizeValues.def;
    double m_softness = softnessValues.def;
    double m_opacity = opacityValues.def;
    bool m_penAdjustRadius = false;
    bool m_penAdjustOpacity = false;
};
