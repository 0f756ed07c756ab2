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

void performBackgroundBlock(std::function<void()> f, std::function<void()> mainThreadCompletion)
{
    struct Blocks {
        std::function<void()> work, completion;
    };
    auto* blocks = new Blocks{std::move(f), std::move(mainThreadCompletion)};
    QThreadPool::globalInstance()->start([blocks] {
        blocks->work();
        performMainThreadBlock([blocks] {
            // Ends here, because what the blocks hold may belong to the main thread.
            const std::unique_ptr<Blocks> ending(blocks);
            blocks->completion();
        });
    });
}
