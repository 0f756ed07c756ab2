#include "layers/KXDodgeBurnDispatchGroup.h"

#include "operations/KXOperationQueue.h"
#include "time/threads.h"
#include "wait.h"

#include <gtest/gtest.h>

TEST(KXDodgeBurnDispatchGroup, CallsLaterWhereItIsAsked)
{
    std::atomic<int> onMain = 0, onWorker = 0;
    const auto count = [&] { ++(isMainThread() ? onMain : onWorker); };
    KXOperationQueue queue("strokes");
    KXDodgeBurnDispatchGroup::shared()->notifyOnQueue(nullptr, count);
    KXDodgeBurnDispatchGroup::shared()->notifyOnQueue(&queue, count);
    EXPECT_EQ(onMain, 0) << "never within the call";
    EXPECT_TRUE(processEventsUntil([&] { return onMain == 1 && onWorker == 1; }));
}
