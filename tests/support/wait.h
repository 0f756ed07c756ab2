#pragma once

#include <QCoreApplication>
#include <QElapsedTimer>

// Serves the main loop until the condition holds; false when it does not within some seconds.
template <class Condition> bool processEventsUntil(Condition condition)
{
    QElapsedTimer waited;
    waited.start();
    while (!condition()) {
        if (waited.elapsed() > 10000)
            return false;
        QCoreApplication::processEvents(QEventLoop::AllEvents, 20);
    }
    return true;
}
