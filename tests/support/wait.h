#pragma once

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QThread>

// Serves the main loop until the condition holds; false when it does not within some seconds.
template <class Condition> bool processEventsUntil(Condition condition)
{
    QElapsedTimer waited;
    waited.start();
    while (!condition()) {
        if (waited.elapsed() > 30000)
            return false;
        QCoreApplication::processEvents(QEventLoop::AllEvents, 20);
        QThread::usleep(200); // leaves the processor to the workers that are waited for
    }
    return true;
}
