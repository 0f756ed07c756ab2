#include "keys/HeldKeys.h"

#include "keys/KXUnicodeService.h"

#include <QCoreApplication>
#include <QKeyEvent>

static constexpr int longestPause = 50; // milliseconds between a release and the press of a repeat

bool HeldKeys::eventFilter(QObject* receiver, QEvent* event)
{
    if (!receiver->isWindowType())
        return false;
    if (event->type() == QEvent::KeyPress)
        return takePress(receiver, static_cast<QKeyEvent&>(*event));
    return event->type() == QEvent::KeyRelease
        && holdRelease(receiver, static_cast<QKeyEvent&>(*event));
}

struct Repeat : QKeyEvent {
    explicit Repeat(const QKeyEvent& press)
        : QKeyEvent(press)
    {
        m_autoRepeat = true;
    }
};

// Ctrl, Shift and Alt are never repeated, and what they change can't wait.
bool HeldKeys::holdRelease(QObject* window, const QKeyEvent& release)
{
    if (release.isAutoRepeat() || m_isSending || !unicodeValuesForEvent(&release).character)
        return false;
    sendRelease(); // of another key
    m_release.reset(release.clone());
    m_window = window;
    // After work that took long, a press may still be waiting to be heard of.
    m_pause.start(longestPause / 1000., [this] { m_pause.start(0, [this] { sendRelease(); }); });
    return true;
}

bool HeldKeys::takePress(QObject* window, QKeyEvent& press)
{
    if (press.isAutoRepeat() || !m_release)
        return false;
    // Screen readers get keys first, so a press may come after its own release was heard of.
    if (press.timestamp() < m_release->timestamp())
        return false;
    const bool isRepeat = press.key() == m_release->key() && window == m_window
        && press.timestamp() <= m_release->timestamp() + longestPause;
    if (!isRepeat) {
        sendRelease();
        return false;
    }
    m_pause.cancel();
    m_release.reset();
    Repeat repeat(press);
    QCoreApplication::sendEvent(window, &repeat);
    press.setAccepted(repeat.isAccepted());
    return true;
}

void HeldKeys::sendRelease()
{
    m_pause.cancel();
    const auto release = std::move(m_release);
    if (!release || !m_window)
        return;
    m_isSending = true;
    QCoreApplication::sendEvent(m_window, release.get());
    m_isSending = false;
}
