#include "operations/queuedOperations.h"

#include "operations/KXOperationQueue.h"
#include "time/KXDelayedCall.h"
#include "time/threads.h"

namespace {

class MainThreadQueue : public KXOperationQueue {
public:
    MainThreadQueue()
        : KXOperationQueue("queuedOperations", std::numeric_limits<int>::max())
    {
    }

protected:
    void start(std::function<void()> run) override
    {
        performMainThreadBlock([run = std::move(run)] { callLater(0, run); });
    }
};

struct Queued {
    const void* object;
    std::weak_ptr<KXOperation> operation;
};

}

static std::vector<Queued>& queued()
{
    static std::vector<Queued> all;
    return all;
}

static std::vector<std::shared_ptr<KXOperation>> queuedOperations(const void* object)
{
    std::vector<std::shared_ptr<KXOperation>> operations;
    for (const Queued& entry : queued())
        if (auto operation = entry.operation.lock(); operation && entry.object == object)
            operations.push_back(std::move(operation));
    return operations;
}

static KXOperationQueue& queueFor(const KXOperation& operation)
{
    static MainThreadQueue mainThread;
    static KXOperationQueue workers("queuedAsyncOperations", QThread::idealThreadCount());
    return dynamic_cast<const KXAsyncOperation*>(&operation) ? workers : mainThread;
}

void performQueuedOperation(const void* object, std::shared_ptr<KXOperation> operation)
{
    const auto hasBegun = [](const KXOperation& earlier) {
        const std::lock_guard lock(KXOperation::s_lock);
        return earlier.m_state >= KXOperation::State::Running;
    };
    for (const auto& earlier : queuedOperations(object))
        if (!earlier->name.isEmpty() && earlier->name == operation->name && !hasBegun(*earlier))
            earlier->cancel();

    std::erase_if(queued(), [](const Queued& entry) { return entry.operation.expired(); });
    queued().push_back({object, operation});
    queueFor(*operation).addOperation(std::move(operation));
}
