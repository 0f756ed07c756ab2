#include "operations/queuedOperations.h"

#include "operations/KXOperation.h"
#include "time/KXTestClock.h"
#include "time/threads.h"
#include "wait.h"

#include <gtest/gtest.h>

class QueuedOperations : public testing::Test {
protected:
    std::shared_ptr<KXOperation> make(const QString& name, const QString& value)
    {
        auto operation = std::make_shared<KXOperation>(name, [=, this](KXOperation&) {
            EXPECT_TRUE(isMainThread());
            done << value;
        });
        operation->completionBlock = [this](KXOperation&) { ++completions; };
        return operation;
    }

    KXTestClock clock;
    QStringList done;
    int completions = 0;
    const int view = 0, panel = 0;
};

TEST_F(QueuedOperations, RunTheLatestOfEachName)
{
    performQueuedOperation(&view, make("preview", "first"));
    performQueuedOperation(&panel, make("preview", "of another"));
    performQueuedOperation(&view, make("", "unnamed"));
    performQueuedOperation(&view, make("", "unnamed too"));
    performQueuedOperation(&view, make("preview", "latest"));
    EXPECT_EQ(done, QStringList());
    clock.advance(0);
    EXPECT_EQ(done, QStringList({"of another", "unnamed", "unnamed too", "latest"}));
    EXPECT_TRUE(processEventsUntil([&] { return completions == 5; }));
}

TEST_F(QueuedOperations, MayQueueThemselvesAnew)
{
    int runs = 0;
    std::function<void(KXOperation&)> again = [&](KXOperation& self) {
        EXPECT_FALSE(self.isCancelled());
        if (++runs < 3)
            performQueuedOperation(&view, std::make_shared<KXOperation>("again", again));
        EXPECT_FALSE(self.isCancelled());
    };
    performQueuedOperation(&view, std::make_shared<KXOperation>("again", again));
    clock.advance(0);
    EXPECT_EQ(runs, 3);
}

class Decoding : public KXAsyncOperation {
    void main() override
    {
        EXPECT_FALSE(isMainThread());
        performMainThreadBlock([this] { complete(); });
    }
};

TEST_F(QueuedOperations, RunAsynchronousOnesOnAWorker)
{
    const auto decoding = std::make_shared<Decoding>();
    decoding->completionBlock = [this](KXOperation&) { ++completions; };
    performQueuedOperation(&view, decoding);
    EXPECT_TRUE(processEventsUntil([&] { return completions == 1; }));
}
