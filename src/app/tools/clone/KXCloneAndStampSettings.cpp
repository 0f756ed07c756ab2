#include "tools/clone/KXCloneAndStampSettings.h"

#include "notifications/KXNotification.h"

void KXCloneAndStampSettings::setEraseMode(bool eraseMode)
{
    if (m_eraseMode == eraseMode)
        return;
    m_eraseMode = eraseMode;
    postNotificationName(KXCloneAndStampEraseModeDidChange, this);
}

void KXCloneAndStampSettings::setTemporaryHandMode(bool temporaryHandMode)
{
    if (m_temporaryHandMode == temporaryHandMode)
        return;
    m_temporaryHandMode = temporaryHandMode;
    postNotificationName(KXCloneAndStampHandModeDidChange, this);
}

void KXCloneAndStampSettings::apply() { postNotificationName(KXCloneAndStampDidApply, this); }

void KXCloneAndStampSettings::brushRadiusDidChange()
{
    postNotificationName(KXCloneAndStampBrushRadiusDidChange, this);
}

void KXCloneAndStampSettings::softnessDidChange()
{
    postNotificationName(KXCloneAndStampSoftnessDidChange, this);
}

void KXCloneAndStampSettings::opacityDidChange()
{
    postNotificationName(KXCloneAndStampOpacityDidChange, this);
}
