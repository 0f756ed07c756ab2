#pragma once

#include "operations/KXOperation.h"

#include <QThread>

#include <condition_variable>

// Runs operations on workers, in the order in which they were added. It may be used from any
// thread.
class KXOperationQueue {
public:
    explicit KXOperationQueue(QString name, int maxConcurrentOperationCount = 1,
        QThread::Priority priority = QThread::InheritPriority);

    // Cancels everything and waits until no block runs any more, but for one that ends the queue
    // itself and for what an asynchronous operation has handed on. Main-thread blocks are served
    // meanwhile: declare a queue as the last member, so that what they use is still there. Never
    // end it within a main-thread block that one of its operations waits for. Completion blocks
    // come later.
    virtual ~KXOperationQueue();

    const QString name; // to know it in a debugger

    void addOperation(std::shared_ptr<KXOperation> operation);
    void cancelAllOperations();

    // Serves the main loop, so that completion blocks have come too. For tests and program end.
    void waitUntilAllOperationsAreFinished();

protected:
    virtual void start(std::function<void()> run); // calls it soon, on a worker

private:
    friend class KXOperation;

    static void endAll();
    void startWaiting();
    void end();
    bool isRunningElsewhere() const;

    const int m_maxConcurrentOperationCount;
    const QThread::Priority m_priority;

    // Guarded by the lock of the operations.
    std::vector<KXOperation*> m_operations; // until their completion blocks have run
    bool m_hasEnded = false;
    std::condition_variable m_mainDidReturn;
};
