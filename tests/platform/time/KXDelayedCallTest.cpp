#include "time/KXDelayedCall.h"

#include "time/KXTestClock.h"
#include "wait.h"

#include <gtest/gtest.h>

TEST(KXDelayedCall, FallsDueInOrderOfTime)
{
    KXTestClock clock;
    QStringList called;
    callLater(3, [&] { called << "late"; });
    callLater(1, [&] {
        called << "early";
        callLater(1, [&] { called << "started by early"; });
    });
    callLater(1, [&] { called << "after early"; });
    callLater(0, [&] { called << "next turn"; });
    EXPECT_EQ(called, QStringList());

    clock.advance(0);
    EXPECT_EQ(called, QStringList({"next turn"}));
    clock.advance(2.5);
    EXPECT_EQ(called, QStringList({"next turn", "early", "after early", "started by early"}));
    clock.advance(0.5);
    EXPECT_EQ(called.last(), "late");
}

TEST(KXDelayedCall, KeepsOnePendingCall)
{
    KXTestClock clock;
    QStringList called;
    KXDelayedCall call;
    call.start(1, [&] { called << "replaced"; });
    call.start(2, [&] {
        called << (call.isPending() ? "still pending" : "due");
        call.start(1, [&] { called << "again"; });
    });
    clock.advance(2);
    EXPECT_EQ(called, QStringList({"due"}));
    EXPECT_TRUE(call.isPending());
    call.cancel();
    clock.advance(5);
    EXPECT_EQ(called, QStringList({"due"}));

    {
        KXDelayedCall ended;
        ended.start(1, [&] { called << "after its owner"; });
    }
    clock.advance(1);
    EXPECT_EQ(called, QStringList({"due"}));
}

TEST(KXDelayedCall, WaitsForTheNextTurnInRealTime)
{
    QStringList called;
    callLater(0.01, [&] { called << "later"; });
    callLater(0, [&] {
        called << "first turn";
        callLater(0, [&] { called << "second turn"; });
    });
    EXPECT_EQ(called, QStringList());
    EXPECT_TRUE(processEventsUntil([&] { return called.size() == 3; }));
    EXPECT_EQ(called, QStringList({"first turn", "second turn", "later"}));
}

TEST(KXDelayedCall, GoesOnWhenATestClockEnds)
{
    bool called = false;
    const double before = currentTime();
    {
        KXTestClock clock;
        callLater(100, [&] { called = true; });
        clock.advance(99.99);
        EXPECT_FALSE(called);
    }
    EXPECT_GE(currentTime(), before + 99.99);
    EXPECT_TRUE(processEventsUntil([&] { return called; }));
}
