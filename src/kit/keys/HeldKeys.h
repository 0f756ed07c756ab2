#pragma once

#include "time/KXDelayedCall.h"

#include <QKeyEvent>
#include <QPointer>

#include <memory>

// Some desktops report a key that is held as released and pressed again and again. With this filter
// such presses are repeats, and only the last release counts. It has to be the first to hear of an
// event, so the application object asks it by itself.
class HeldKeys : public QObject {
public:
    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    bool holdRelease(QObject* window, const QKeyEvent& release);
    bool takePress(QObject* window, QKeyEvent& press);
    void sendRelease();

    std::unique_ptr<QKeyEvent> m_release; // waits whether the key is pressed again
    QPointer<QObject> m_window; // that it belongs to
    KXDelayedCall m_pause;
    bool m_isSending = false;
};
