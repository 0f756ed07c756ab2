#pragma once

#include <QObject>
#include <QPointingDevice>

#include <functional>

// Sees modifier keys and tablet pens, whichever widget has the focus.
class KXEventMonitor : public QObject {
public:
    KXEventMonitor();

    // What is held now. A Ctrl that began a command, as in Ctrl+Z, doesn't count any more.
    std::function<void(Qt::KeyboardModifiers)> flagsChanged;
    std::function<void(QPointingDevice::PointerType, bool isEntering)> proximityChanged;

    bool eventFilter(QObject* receiver, QEvent* event) override;
};
