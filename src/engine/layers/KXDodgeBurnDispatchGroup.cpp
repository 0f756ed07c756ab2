#include "layers/KXDodgeBurnDispatchGroup.h"

#include "operations/KXOperationQueue.h"
#include "time/KXDelayedCall.h"

KXDodgeBurnDispatchGroup* KXDodgeBurnDispatchGroup::shared()
{
    static KXDodgeBurnDispatchGroup group;
    return &group;
}

std::shared_ptr<void> KXDodgeBurnDispatchGroup::beginStroke()
{
    if (const auto strokes = m_strokes.lock())
        return strokes;
    const std::shared_ptr<void> strokes(this, [](auto* group) { group->runWaiting(); });
    m_strokes = strokes;
    return strokes;
}

void KXDodgeBurnDispatchGroup::notifyOnQueue(KXOperationQueue* queue, std::function<void()> f)
{
    m_waiting.push_back([queue, f = std::move(f)] {
        if (!queue)
            return f();
        queue->addOperation(std::make_shared<KXOperation>(QString(), [f](KXOperation&) { f(); }));
    });
    runWaiting();
}

void KXDodgeBurnDispatchGroup::runWaiting()
{
    if (m_waiting.empty())
        return;
    callLater(0, [this] {
        if (!m_strokes.expired())
            return; // its end calls again
        for (const auto& run : std::exchange(m_waiting, {}))
            run();
    });
}
