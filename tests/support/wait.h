#pragma once

#include "time/KXDelayedCall.h"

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

// Serves the main loop until what was to be called in its next turns has been called, however long
// a turn takes: a choice, the answer to a question, the work, the news of it.
inline void processTurns()
{
    for (int turn = 0; turn < 5; ++turn) {
        bool isOver = false;
        callLater(0, [&] { isOver = true; });
        processEventsUntil([&] { return isOver; });
    }
}
