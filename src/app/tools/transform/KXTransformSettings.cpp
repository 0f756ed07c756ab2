#include "tools/transform/KXTransformSettings.h"

#include "notifications/KXNotification.h"

#include <utility>

void KXTransformSettings::setSize(QSizeF size)
{
    if (std::exchange(m_size, size) != size)
        postNotificationName(KXTransformSettingsDidChangeNotification, this);
}

void KXTransformSettings::setAngle(double angle)
{
    if (std::exchange(m_angle, angle) != angle)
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
