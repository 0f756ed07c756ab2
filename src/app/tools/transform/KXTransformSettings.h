#pragma once

#include <QSizeF>

inline constexpr char KXTransformSettingsDidChangeNotification[]
    = "KXTransformSettingsDidChangeNotification";
inline constexpr char KXTransformSEttingsLockStatusDidChange[]
    = "KXTransformSEttingsLockStatusDidChange";

// Size and angle of the layer that the free transform tool works on.
class KXTransformSettings {
public:
    QSizeF size() const { return m_size; } // in pixels of the picture
    void setSize(QSizeF size);
    double angle() const { return m_angle; } // in degrees
    void setAngle(double angle);

    bool isLocked() const { return m_locked; } // the sides keep their ratio
    void setLocked(bool locked);
    double aspectRatio() const { return m_aspectRatio; } // width by height when the lock changed

private:
    QSizeF m_size{0, 0};
    double m_angle = 0;
    double m_aspectRatio = 0;
    bool m_locked = false;
};
