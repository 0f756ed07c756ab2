#include "notifications/KXObservers.h"
#include "time/KXDelayedCall.h"
#include "time/KXTestClock.h"

#include <gtest/gtest.h>
TEST(Smoke, Works)
{
    KXTestClock clock;
    int called = 0;
    callLater(1, [&] { ++called; });
    clock.advance(1);
    EXPECT_EQ(called, 1);
}
