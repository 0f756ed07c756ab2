#pragma once

#include <QObject>
#include <QPointingDevice>

#include <functional>

// Sees modifier keys and tablet pens, whichever widget has the focus.
class KXEventMonitor : public QObject {
public:
    KXEventMonitor();

    std::function<void(Qt::KeyboardModifiers)> flagsChanged; // what is held now
    std::function<void(QPointingDevice::PointerType, bool isEntering)> proximityChanged;

    bool eventFilter(QObject* receiver, QEvent* event) override;
};
