#include "document/KXEventMonitor.h"

#include <QCoreApplication>
#include <QTabletEvent>

KXEventMonitor::KXEventMonitor() { QCoreApplication::instance()->installEventFilter(this); }

static bool isModifier(int key)
{
    return key == Qt::Key_Alt || key == Qt::Key_Shift || key == Qt::Key_Control
        || key == Qt::Key_Meta;
}

bool KXEventMonitor::eventFilter(QObject* receiver, QEvent* event)
{
    switch (event->type()) {
    case QEvent::KeyPress:
    case QEvent::KeyRelease: {
        // A key passes here again for every widget on its way, but only once for the window.
        const auto* key = static_cast<QKeyEvent*>(event);
        if (!receiver->isWindowType() || key->isAutoRepeat())
            break;
        if (isModifier(key->key()))
            flagsChanged(key->modifiers());
        else if (key->modifiers().testFlag(Qt::ControlModifier))
            flagsChanged(key->modifiers() & ~Qt::ControlModifier);
        break;
    }
    case QEvent::ApplicationDeactivate: // the release will go to another program
        flagsChanged({});
        break;
    case QEvent::TabletEnterProximity:
    case QEvent::TabletLeaveProximity:
        if (receiver == QCoreApplication::instance())
            proximityChanged(static_cast<QTabletEvent*>(event)->pointerType(),
                event->type() == QEvent::TabletEnterProximity);
        break;
    default:
        break;
    }
    return false;
}
