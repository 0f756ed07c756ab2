#include "screens/ScreenProfile.h"

#include "screens/displayProfile.h"
#include "screens/managedProfile.h"
#include "time/threads.h"

#include <QDBusConnection>
#include <QGuiApplication>
#include <QScreen>

#include <xcb/xcb.h>

ScreenProfile::ScreenProfile(std::function<void(const QByteArray& icc)> didChange)
    : m_didChange(std::move(didChange))
{
    qGuiApp->installNativeEventFilter(this);
}

void ScreenProfile::follow(QWindow* window)
{
    if (window == m_window)
        return;
    if (m_window)
        m_window->disconnect(&m_connections);
    m_window = window;
    if (!window)
        return;
    QObject::connect(window, &QWindow::screenChanged, &m_connections, [this] { read(); });
    QObject::connect(window, &QWindow::activeChanged, &m_connections, [this] {
        if (m_window->isActive())
            read();
    });
    read();
}

bool ScreenProfile::nativeEventFilter(const QByteArray&, void* message, qintptr*)
{
    if (m_property == 0) // no X11
        return false;
    const auto* event = static_cast<const xcb_generic_event_t*>(message);
    if ((event->response_type & 0x7f) != XCB_PROPERTY_NOTIFY)
        return false;
    const auto* change = reinterpret_cast<const xcb_property_notify_event_t*>(event);
    if (change->window == m_root && change->atom == m_property)
        m_reading.start(0, [this] { read(); });
    return false;
}

void ScreenProfile::read()
{
    const int reading = ++m_readings;
    if (!m_window || !m_window->screen())
        return;
    const auto [root, property, icc] = readDisplayProfile(*m_window);
    m_root = root;
    m_property = property;
    if (!icc.isEmpty())
        return set(icc);

    const auto take = m_guard([this, reading](const QByteArray& managed) {
        if (reading == m_readings)
            set(managed);
    });
    const auto ask = m_guard([take, screen = m_window->screen()->name()](QDBusConnection system) {
        askForManagedProfile(system, screen, take);
    });
    performBackgroundBlock([] { return QDBusConnection::systemBus(); }, ask); // may have to wait
}

void ScreenProfile::set(const QByteArray& icc)
{
    if (std::exchange(m_icc, icc) != icc)
        m_didChange(icc);
}
