#include "layers/KXDodgeBurnDispatchGroup.h"

#include "operations/KXOperationQueue.h"
#include "time/KXDelayedCall.h"

KXDodgeBurnDispatchGroup* KXDodgeBurnDispatchGroup::shared()
{
    static KXDodgeBurnDispatchGroup group;
    return &group;
}

void KXDodgeBurnDispatchGroup::notifyOnQueue(KXOperationQueue* queue, std::function<void()> f)
{
    // Strokes are drawn within the calls that steer them: in the next turn all are done.
    callLater(0, [queue, f = std::move(f)] {
        if (!queue)
            return f();
        queue->addOperation(std::make_shared<KXOperation>(QString(), [f](KXOperation&) { f(); }));
    });
}
