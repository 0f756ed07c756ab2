#pragma once

#include "basics/KXGuard.h"
#include "time/KXDelayedCall.h"

#include <QAbstractNativeEventFilter>
#include <QByteArray>
#include <QPointer>
#include <QWindow>

#include <functional>

// The ICC profile of the screen that a window is on. It follows the window to other screens and
// looks again when the profile changes or the window becomes active.
class ScreenProfile : private QAbstractNativeEventFilter {
public:
    // Told after each change. The data comes as others have left it, with a likely size but
    // unchecked; it is empty where nobody knows a profile.
    explicit ScreenProfile(std::function<void(const QByteArray& icc)> didChange);

    void follow(QWindow* window); // in place of another one
    const QByteArray& icc() const { return m_icc; }

private:
    bool nativeEventFilter(const QByteArray& type, void* message, qintptr* result) override;
    void read();
    void set(const QByteArray& icc);

    const std::function<void(const QByteArray& icc)> m_didChange;
    QPointer<QWindow> m_window;
    QByteArray m_icc;
    uint32_t m_root = 0, m_property = 0; // where X11 keeps it
    int m_readings = 0; // only the last one counts
    KXDelayedCall m_reading;
    KXGuard m_guard;
    QObject m_connections;
};
