#include "operations/KXOperation.h"

#include "operations/KXOperationQueue.h"

#include <QCoreApplication>
#include <QThread>

// Receives the completion blocks on the main thread. It isn't the application itself, because a
// queue that ends serves the blocks that wait there, while its owner is no longer whole.
static QObject& mainThread()
{
    static auto* receiver = [] {
        auto* object = new QObject;
        if (const QCoreApplication* application = QCoreApplication::instance())
            object->moveToThread(application->thread());
        return object;
    }();
    return *receiver;
}

KXOperation::KXOperation(QString operationName, std::function<void(KXOperation&)> block)
    : name(std::move(operationName))
    , m_block(std::move(block))
{
}

void KXOperation::main()
{
    if (m_block)
        m_block(*this);
}

bool KXOperation::isCancelled() const { return m_isCancelled; }

bool KXOperation::isFinished() const
{
    const std::lock_guard lock(s_lock);
    return m_state == State::Finished;
}

void KXOperation::cancel()
{
    const std::lock_guard lock(s_lock);
    m_isCancelled = true;
    if (m_state == State::Waiting)
        finish();
}

// On the thread that the queue has chosen. A cancel may have come first.
void KXOperation::run()
{
    std::unique_lock lock(s_lock);
    if (m_isCancelled)
        return finish();

    m_state = State::Running;
    m_thread = QThread::currentThread();
    lock.unlock();
    main();
    lock.lock();
    m_thread = nullptr;
    if (m_queue)
        m_queue->m_mainDidReturn.notify_all();
    if (m_isComplete)
        finish();
}

// Called with the lock. The main thread gets the queue's reference, since the block may hold
// objects that must end there.
void KXOperation::finish()
{
    m_state = State::Finished;
    QMetaObject::invokeMethod(
        &mainThread(), [self = std::move(m_self)] { self->callCompletionBlock(); },
        Qt::QueuedConnection);
    if (m_queue)
        m_queue->startWaiting();
}

void KXOperation::callCompletionBlock()
{
    if (const auto block = std::exchange(completionBlock, {}))
        block(*this);
    // Always taken, as finish() may still be at work on another thread.
    const std::lock_guard lock(s_lock);
    if (m_queue)
        std::erase(m_queue->m_operations, this);
}

KXAsyncOperation::KXAsyncOperation(QString operationName, std::function<void(KXOperation&)> block)
    : KXOperation(std::move(operationName), std::move(block))
{
    m_isComplete = false;
}

void KXAsyncOperation::complete()
{
    const std::lock_guard lock(s_lock);
    m_isComplete = true;
    if (m_state == State::Running && !m_thread)
        finish();
}
