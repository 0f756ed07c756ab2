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

void KXBrushSettings::altDidChange() { setDrawState(m_drawState == Draw ? Erase : Draw); }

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
