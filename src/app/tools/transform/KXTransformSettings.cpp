#include "tools/transform/KXTransformSettings.h"

#include "notifications/KXNotification.h"

void KXTransformSettings::setSize(QSizeF size)
{
    if (m_size == size)
        return;
    m_size = size;
    postNotificationName(KXTransformSettingsDidChangeNotification, this);
}

void KXTransformSettings::setAngle(double angle)
{
    if (m_angle == angle)
        return;
    m_angle = angle;
    postNotificationName(KXTransformSettingsDidChangeNotification, this);
}

void KXTransformSettings::setLocked(bool locked)
{
    if (m_locked == locked)
        return;
    m_locked = locked;
    m_aspectRatio = m_size.width() / m_size.height();
    postNotificationName(KXTransformSEttingsLockStatusDidChange, this);
}
