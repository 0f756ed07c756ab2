#include "time/threads.h"

#include "basics/KXGuard.h"
#include "wait.h"

#include <QThreadPool>

#include <gtest/gtest.h>

#include <optional>

TEST(Threads, RunAWorkerThenItsCompletionOnTheMainThread)
{
    QStringList order;
    performBackgroundBlock(
        [&] {
            EXPECT_FALSE(isMainThread());
            syncPerformMainThreadBlock([&] { order << (isMainThread() ? "waited for" : "wrong"); });
            order << "worker";
        },
        [&] { order << (isMainThread() ? "completion" : "wrong"); });
    EXPECT_TRUE(processEventsUntil([&] { return order.size() == 3; }));
    EXPECT_EQ(order, QStringList({"waited for", "worker", "completion"}));
}

TEST(Threads, EndWhatABackgroundBlockHoldsOnTheMainThread)
{
    QThread* endedOn = nullptr;
    std::shared_ptr<void> held(nullptr, [&](void*) { endedOn = QThread::currentThread(); });
    performBackgroundBlock([held = std::move(held)] {}, [] {});
    EXPECT_TRUE(processEventsUntil([&] { return endedOn != nullptr; }));
    EXPECT_EQ(endedOn, QThread::currentThread());
}

TEST(Threads, LeaveRoomForQtWhileAllOfThemWork)
{
    std::atomic<bool> isPainted = false;
    for (int i = 0; i < 2 * QThread::idealThreadCount(); ++i)
        performBackgroundBlock([&] { isPainted.wait(false); }, [] {});
    std::atomic<bool> isServed = false;
    QThreadPool::globalInstance()->start([&] { isServed = true; }); // as large pictures are painted
    EXPECT_TRUE(processEventsUntil([&] { return isServed.load(); }));
    isPainted = true;
    isPainted.notify_all();
    waitForBackgroundBlocks();
}

TEST(KXGuard, SilencesCallbacksOfAnEndedOwner)
{
    int sum = 0;
    auto guard = std::make_optional<KXGuard>();
    const std::function<void(int)> callback = (*guard)([&](int number) { sum += number; });
    const auto ofCopy = KXGuard(*guard)([&](int number) { sum += number * 100; });
    callback(1);
    guard.reset();
    callback(10);
    auto copy = ofCopy;
    copy(1);
    EXPECT_EQ(sum, 1);
}
