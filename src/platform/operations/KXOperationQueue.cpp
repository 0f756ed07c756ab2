#include "operations/KXOperationQueue.h"

#include "time/threads.h"

#include <QCoreApplication>
#include <QThreadPool>

#include <limits>
#include <map>

// Every queue that has not ended. Never deleted, as static queues may end later.
static std::vector<KXOperationQueue*>& queues()
{
    static auto* all = new std::vector<KXOperationQueue*>;
    return *all;
}

// One pool of threads for each priority. How many of them work is up to the queues.
static QThreadPool& workers(QThread::Priority priority)
{
    static auto* pools = new std::map<QThread::Priority, QThreadPool*>;
    QThreadPool*& pool = (*pools)[priority];
    if (!pool) {
        pool = new QThreadPool;
        pool->setMaxThreadCount(std::numeric_limits<int>::max());
        pool->setThreadPriority(priority);
    }
    return *pool;
}

KXOperationQueue::KXOperationQueue(
    QString queueName, int maxConcurrentOperationCount, QThread::Priority priority)
    : name(std::move(queueName))
    , m_maxConcurrentOperationCount(maxConcurrentOperationCount)
    , m_priority(priority)
{
    // Static queues outlive the application, but their blocks need it.
    static const bool endsWithApplication = (qAddPostRoutine(endAll), true);
    Q_UNUSED(endsWithApplication);

    const std::lock_guard lock(KXOperation::s_lock);
    queues().push_back(this);
}

KXOperationQueue::~KXOperationQueue() { end(); }

void KXOperationQueue::endAll()
{
    const auto next = [] {
        const std::lock_guard lock(KXOperation::s_lock);
        return queues().empty() ? nullptr : queues().back();
    };
    while (KXOperationQueue* queue = next())
        queue->end();
}

void KXOperationQueue::end()
{
    std::unique_lock lock(KXOperation::s_lock);
    m_hasEnded = true;
    std::erase(queues(), this);
    lock.unlock();
    cancelAllOperations();

    lock.lock();
    while (isRunningElsewhere()) {
        lock.unlock();
        if (isMainThread())
            QCoreApplication::sendPostedEvents(QCoreApplication::instance(), QEvent::MetaCall);
        lock.lock();
        m_mainDidReturn.wait_for(
            lock, std::chrono::milliseconds(1), [this] { return !isRunningElsewhere(); });
    }
    for (KXOperation* operation : m_operations)
        operation->m_queue = nullptr;
    m_operations.clear();
}

// An operation may end its own queue.
bool KXOperationQueue::isRunningElsewhere() const
{
    return std::any_of(m_operations.begin(), m_operations.end(), [](const auto* operation) {
        return operation->m_thread && operation->m_thread != QThread::currentThread();
    });
}

void KXOperationQueue::addOperation(std::shared_ptr<KXOperation> operation)
{
    const std::lock_guard lock(KXOperation::s_lock);
    KXOperation& added = *operation;
    Q_ASSERT(added.m_state == KXOperation::State::New);
    added.m_state = KXOperation::State::Waiting;
    added.m_self = std::move(operation);
    if (m_hasEnded) {
        added.m_isCancelled = true;
        return added.finish();
    }
    added.m_queue = this;
    m_operations.push_back(&added);
    if (added.m_isCancelled)
        return added.finish();
    startWaiting();
}

void KXOperationQueue::startWaiting()
{
    using State = KXOperation::State;
    auto places = m_maxConcurrentOperationCount
        - std::count_if(m_operations.begin(), m_operations.end(), [](const auto* operation) {
              return operation->m_state == State::Starting || operation->m_state == State::Running;
          });
    for (KXOperation* operation : m_operations) {
        if (places <= 0)
            return;
        if (operation->m_state != State::Waiting || operation->m_isCancelled)
            continue;
        operation->m_state = State::Starting;
        start([operation] { operation->run(); });
        --places;
    }
}

void KXOperationQueue::start(std::function<void()> run)
{
    workers(m_priority).start(std::move(run));
}

void KXOperationQueue::cancelAllOperations()
{
    std::vector<std::shared_ptr<KXOperation>> operations;
    {
        const std::lock_guard lock(KXOperation::s_lock);
        for (KXOperation* operation : m_operations) {
            if (!operation->m_self)
                continue;
            // Mark all first, else the end of one would start the next.
            operation->m_isCancelled = true;
            operations.push_back(operation->m_self);
        }
    }
    for (const auto& operation : operations)
        operation->cancel();
}

void KXOperationQueue::waitUntilAllOperationsAreFinished()
{
    const auto isEmpty = [this] {
        const std::lock_guard lock(KXOperation::s_lock);
        return m_operations.empty();
    };
    while (!isEmpty())
        QCoreApplication::processEvents(
            QEventLoop::ExcludeUserInputEvents | QEventLoop::WaitForMoreEvents);
}
