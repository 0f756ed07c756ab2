#include "time/threads.h"

#include <QCoreApplication>
#include <QThread>
#include <QThreadPool>

bool isMainThread()
{
    const QCoreApplication* application = QCoreApplication::instance();
    return !application || application->thread() == QThread::currentThread();
}

static void performMainThreadBlock(std::function<void()> f, Qt::ConnectionType whenOnWorker)
{
    if (isMainThread())
        f();
    else
        QMetaObject::invokeMethod(QCoreApplication::instance(), std::move(f), whenOnWorker);
}

void performMainThreadBlock(std::function<void()> f)
{
    performMainThreadBlock(std::move(f), Qt::QueuedConnection);
}

void syncPerformMainThreadBlock(std::function<void()> f)
{
    performMainThreadBlock(std::move(f), Qt::BlockingQueuedConnection);
}

// Not the global pool: Qt paints large pictures with it, and the main thread would have to wait for
// all blocks before.
static QThreadPool& backgroundThreads()
{
    static auto* threads = [] {
        qAddPostRoutine(waitForBackgroundBlocks);
        return new QThreadPool;
    }();
    return *threads;
}

void waitForBackgroundBlocks() { backgroundThreads().waitForDone(); }

void performBackgroundBlock(std::function<void()> f, std::function<void()> mainThreadCompletion)
{
    struct Blocks {
        std::function<void()> work, completion;
    };
    auto* blocks = new Blocks{std::move(f), std::move(mainThreadCompletion)};
    backgroundThreads().start([blocks] {
        blocks->work();
        performMainThreadBlock([blocks] {
            // Ends here, because what the blocks hold may belong to the main thread.
            const std::unique_ptr<Blocks> ending(blocks);
            blocks->completion();
        });
    });
}
