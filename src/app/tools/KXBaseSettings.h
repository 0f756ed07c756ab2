#pragma once

#include "canvas/cursors.h"
#include "models/KXAbstractModel.h"
#include "sliders/SliderValues.h"
#include "tables/ToolBrush.h"

#include <QIcon>

// The round brush of a tool that paints. Values beyond the ends of their sliders stop there.
class KXBaseSettings : public KXAbstractModel, public ToolBrush {
public:
    static constexpr SliderValues sizeValues{5, 200, 50};
    static constexpr SliderValues softnessValues{0, 100, 100};
    static constexpr SliderValues opacityValues{0, 100, 100};

    explicit KXBaseSettings(
        const SliderValues& radius = sizeValues, const SliderValues& opacity = opacityValues)
        : m_radiusValues(radius)
        , m_opacityValues(opacity)
        , m_brushRadius(radius.def)
        , m_opacity(opacity.def)
    {
    }

    double brushRadius() const override { return m_brushRadius; } // controls show the diameter
    void setBrushRadius(double brushRadius);
    const SliderValues& radiusValues() const { return m_radiusValues; }
    double softness() const { return m_softness; } // percent, 0 has a hard edge
    void setSoftness(double softness);
    double opacity() const { return m_opacity; } // percent
    void setOpacity(double opacity);
    void resetSettings() override; // these three

    // One step is one press of a key: 6 points, 10 percent and 1 percent.
    void changeBrushRadiusWithStep(double step) override;
    void changeSoftnessWithStep(double step) override;
    void changeOpacityWithStep(double step);
    bool isBrushRadiusMin() const override { return m_brushRadius == m_radiusValues.min; }
    bool isBrushRadiusMax() const override { return m_brushRadius == m_radiusValues.max; }
    bool isSoftnessMin() const override { return m_softness == softnessValues.min; }
    bool isSoftnessMax() const override { return m_softness == softnessValues.max; }

    // Whether the pressure of a pen scales the stroke.
    bool penAdjustRadius() const { return m_penAdjustRadius; }
    void setPenAdjustRadius(bool adjusts) { m_penAdjustRadius = adjusts; }
    bool penAdjustOpacity() const { return m_penAdjustOpacity; }
    void setPenAdjustOpacity(bool adjusts) { m_penAdjustOpacity = adjusts; }
    double radiusAt(double pressure) const
    {
        return m_brushRadius * (m_penAdjustRadius ? pressure : 1);
    }
    double opacityAt(double pressure) const
    {
        return m_opacity * (m_penAdjustOpacity ? pressure : 1);
    }

    virtual bool isEraseBrush() const = 0; // strokes take away instead of adding

    // How it looks over the picture, how while a control changes it, and in small on a button.
    QCursor currentBrushCursor() const { return currentBrushCursorInAdjustMode(false); }
    QCursor currentBrushCursorInAdjustMode(bool isAdjusting) const;
    QIcon brushImagePushed(bool isPushed) const;

protected:
    virtual BrushCursorType cursorType() const; // a plus, or a minus where it takes away
    virtual void brushRadiusDidChange() = 0;
    virtual void softnessDidChange() = 0;
    virtual void opacityDidChange() = 0;

private:
    const SliderValues m_radiusValues, m_opacityValues;
    double m_brushRadius;
    double m_softness = softnessValues.def;
    double m_opacity;
    bool m_penAdjustRadius = false;
    bool m_penAdjustOpacity = false;
};
