#include "tools/erase/KXEraseSettings.h"

#include "notifications/KXNotification.h"
#include "notifications/names.h"

#include <utility>

void KXEraseSettings::setDrawMode(DrawMode drawMode)
{
    if (m_drawMode == drawMode)
        return;
    m_drawMode = drawMode;
    if (!hasBrush()) // where nobody follows these two; left on, they would swap the next brush
        m_altPressed = m_tabletEraserActivated = false;
    postNotificationName(kKXEraseSettingsModeDidChangeNotification, this);
}

void KXEraseSettings::setHandMode(bool handMode)
{
    if (std::exchange(m_handMode, handMode) != handMode)
        postNotificationName(kKXEraseSettingsHandModeDidChangeNotification, this);
}

void KXEraseSettings::setBrushRadius(double brushRadius)
{
    if (std::exchange(m_brushRadius, brushRadius) != brushRadius)
        postNotificationName(KXCursorDidChangeNotification, this);
}

void KXEraseSettings::changeBrushRadiusWithStep(double step)
{
    setBrushRadius(kKXEraseBrushSizeValues.clamped(2 * (m_brushRadius + 6 * step)) / 2);
}

void KXEraseSettings::resetSettings()
{
    setDrawMode(Idle);
    setBrushRadius(kKXEraseBrushSizeValues.def / 2.0);
}

void KXEraseSettings::flagsChanged(Qt::KeyboardModifiers modifiers)
{
    const bool isPressed = modifiers.testFlag(Qt::AltModifier);
    if (!hasBrush() || m_altPressed == isPressed)
        return;
    m_altPressed = isPressed;
    setDrawMode(m_drawMode == Brush ? EraseBrush : Brush);
}

void KXEraseSettings::proximityChanged(QPointingDevice::PointerType pointer, bool isEntering)
{
    if (!hasBrush() || pointer != QPointingDevice::PointerType::Eraser)
        return;
    m_tabletEraserActivated = isEntering;
    postNotificationName(KXCursorDidChangeNotification);
}
