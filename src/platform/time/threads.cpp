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
    QThreadPool::globalInstance()->start(
        [f = std::move(f), completion = std::move(mainThreadCompletion)] {
            f();
            performMainThreadBlock(completion);
        });
}
