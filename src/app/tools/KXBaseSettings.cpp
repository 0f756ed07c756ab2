#include "tools/KXBaseSettings.h"

#include "theme/theme.h"
#include "tools/brushPicture.h"

void KXBaseSettings::setBrushRadius(double brushRadius)
{
    if (m_radiusValues.move(m_brushRadius, brushRadius))
        brushRadiusDidChange();
}

void KXBaseSettings::setSoftness(double softness)
{
    if (softnessValues.move(m_softness, softness))
        softnessDidChange();
}

void KXBaseSettings::setOpacity(double opacity)
{
    if (m_opacityValues.move(m_opacity, opacity))
        opacityDidChange();
}

void KXBaseSettings::resetSettings()
{
    setBrushRadius(m_radiusValues.def);
    setOpacity(m_opacityValues.def);
    setSoftness(softnessValues.def);
}

void KXBaseSettings::changeBrushRadiusWithStep(double step)
{
    // Stops below the smallest radius, so that a step down from there is still announced.
    const SliderValues values{m_radiusValues.min / 2, m_radiusValues.max, m_radiusValues.def};
    setBrushRadius(values.clamped(m_brushRadius + 6 * step));
}

void KXBaseSettings::changeSoftnessWithStep(double step)
{
    setSoftness(softnessValues.clamped(m_softness + 10 * step));
}

void KXBaseSettings::changeOpacityWithStep(double step)
{
    setOpacity(m_opacityValues.clamped(m_opacity + step));
}

QCursor KXBaseSettings::currentBrushCursorInAdjustMode(bool isAdjusting) const
{
    return brushCursorWithDiameter(
        2 * m_brushRadius, m_softness, isAdjusting ? BrushCursorType::AdjustSize : cursorType());
}

BrushCursorType KXBaseSettings::cursorType() const
{
    return isEraseBrush() ? BrushCursorType::Erase : BrushCursorType::Paint;
}

QIcon KXBaseSettings::brushImagePushed(bool isPushed) const
{
    return brushPicture(
        m_brushRadius, m_softness, m_opacity, isPushed ? theme().accent : theme().text);
}
