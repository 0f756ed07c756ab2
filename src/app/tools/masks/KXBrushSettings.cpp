#include "tools/masks/KXBrushSettings.h"

#include "notifications/KXNotification.h"
#include "notifications/names.h"
#include "views/KXMouseEvent.h"

static constexpr double kControlSeconds = 0.3; // longer than it takes to press Ctrl+Z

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
    m_control.cancel();
    const bool isAlt = modifiers.testFlag(Qt::AltModifier);
    if (!isAlt && modifiers.testFlag(Qt::ControlModifier))
        m_control.start(kControlSeconds, [this] { setTurnedRound(true); });
    else
        setTurnedRound(isAlt);
}

void KXBrushSettings::strokeWillBegin(const KXMouseEvent& press)
{
    m_control.cancel();
    setTurnedRound(press.modifiers & (Qt::AltModifier | Qt::ControlModifier));
    m_tabletEraserActivated = press.eraser;
}

void KXBrushSettings::setTurnedRound(bool isTurnedRound)
{
    if (std::exchange(m_isTurnedRound, isTurnedRound) == isTurnedRound)
        return;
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
