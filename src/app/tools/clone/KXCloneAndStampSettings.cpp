#include "tools/clone/KXCloneAndStampSettings.h"

#include "notifications/KXNotification.h"

#include <utility>

void KXCloneAndStampSettings::setEraseMode(bool eraseMode)
{
    if (std::exchange(m_eraseMode, eraseMode) != eraseMode)
        postNotificationName(KXCloneAndStampEraseModeDidChange, this);
}

void KXCloneAndStampSettings::altDidChange()
{
    postNotificationName(KXCloneAndStampSourceKeyDidChange, this);
}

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
