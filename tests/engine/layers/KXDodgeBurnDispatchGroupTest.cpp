#include "layers/KXDodgeBurnDispatchGroup.h"

#include "operations/KXOperationQueue.h"
#include "time/threads.h"
#include "wait.h"

#include <gtest/gtest.h>

TEST(KXDodgeBurnDispatchGroup, CallsWhereItIsAskedWhenTheLastStrokeHasEnded)
{
    std::atomic<int> onMain = 0, onWorker = 0;
    const auto count = [&] { ++(isMainThread() ? onMain : onWorker); };
    KXOperationQueue queue("strokes");
    KXDodgeBurnDispatchGroup& group = *KXDodgeBurnDispatchGroup::shared();

    auto first = group.beginStroke(), second = group.beginStroke();
    group.notifyOnQueue(nullptr, count);
    group.notifyOnQueue(&queue, count);
    first = nullptr;
    processTurns();
    EXPECT_EQ(onMain + onWorker, 0);
    second = nullptr;
    EXPECT_TRUE(processEventsUntil([&] { return onMain == 1 && onWorker == 1; }));

    group.notifyOnQueue(nullptr, count);
    EXPECT_EQ(onMain, 1) << "never within the call";
    processTurns();
    EXPECT_EQ(onMain, 2);
}
