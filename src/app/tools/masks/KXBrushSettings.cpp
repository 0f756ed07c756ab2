#include "tools/masks/KXBrushSettings.h"

#include "notifications/KXNotification.h"
#include "notifications/names.h"

void KXBrushSettings::setDrawState(DrawState drawState)
{
    m_drawState = drawState;
    postNotificationName(kKXBrushSettingsStateDidChangeNotification, this);
    notifyAboutChanges();
}

void KXBrushSettings::setShowMask(bool showMask)
{
    if (m_showMask == showMask)
        return;
    m_showMask = showMask;
    postNotificationName(kKXBrushSettingsShowMaskDidChangeNotification, this);
    notifyAboutChanges();
}

void KXBrushSettings::flagsChanged(Qt::KeyboardModifiers modifiers)
{
    const bool isPressed = modifiers.testFlag(Qt::AltModifier);
    if (m_altPressed == isPressed)
        return;
    m_altPressed = isPressed;
    setDrawState(m_drawState == Draw ? Erase : Draw);
    postNotificationName(KXCursorDidChangeNotification);
}

void KXBrushSettings::proximityChanged(QPointingDevice::PointerType pointer, bool isEntering)
{
    if (pointer != QPointingDevice::PointerType::Eraser)
        return;
    m_tabletEraserActivated = isEntering;
    postNotificationName(KXCursorDidChangeNotification);
}

void KXBrushSettings::brushRadiusDidChange()
{
    softnessDidChange();
    notifyAboutChanges();
}

void KXBrushSettings::softnessDidChange()
{
    postNotificationName(KXCursorDidChangeNotification);
    postNotificationName(kKXBrushSettingsDidChangeNotification, this);
}

void KXBrushSettings::opacityDidChange() { softnessDidChange(); }
