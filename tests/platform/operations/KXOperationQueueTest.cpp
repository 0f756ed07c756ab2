#include "operations/KXOperationQueue.h"

#include "time/threads.h"
#include "wait.h"

#include <QSemaphore>

#include <gtest/gtest.h>

#include <optional>

// Makes operations and counts what becomes of them.
struct Fate {
    std::atomic<int> runs = 0;
    int completions = 0;

    template <class Operation = KXOperation>
    std::shared_ptr<Operation> make(std::function<void(KXOperation&)> block = {})
    {
        auto operation = std::make_shared<Operation>("counted", [this, block](KXOperation& self) {
            ++runs;
            if (block)
                block(self);
        });
        operation->completionBlock = [this](KXOperation& self) {
            EXPECT_TRUE(isMainThread() && self.isFinished());
            ++completions;
        };
        return operation;
    }
};

// Keeps a place in a queue until it opens.
struct Gate {
    QSemaphore entered, opened;

    explicit Gate(KXOperationQueue& queue)
    {
        queue.addOperation(std::make_shared<KXOperation>("gate", [this](KXOperation&) {
            entered.release();
            opened.acquire();
        }));
        entered.acquire();
    }
};

TEST(KXOperationQueue, RunsInOrderAndAsManyAsItMay)
{
    for (const int limit : {1, 4}) {
        KXOperationQueue queue("limited", limit, QThread::LowPriority);
        std::atomic<int> running = 0, most = 0;
        QSemaphore together;
        QList<int> order;
        for (int i = 0; i < 20; ++i) {
            queue.addOperation(std::make_shared<KXOperation>("", [&, i](KXOperation&) {
                const int now = ++running;
                most = std::max(most.load(), now);
                if (limit == 1)
                    order << i;
                else if (i < limit) { // these wait for each other
                    together.release();
                    together.acquire(limit);
                    together.release(limit);
                }
                --running;
            }));
        }
        queue.waitUntilAllOperationsAreFinished();
        EXPECT_EQ(most, limit);
        EXPECT_TRUE(
            limit > 1 || (order.size() == 20 && std::is_sorted(order.begin(), order.end())));
    }
}

TEST(KXOperationQueue, CompletesOnceAfterACancel)
{
    using Queue = KXOperationQueue;
    using Operation = std::shared_ptr<KXOperation>;
    const struct {
        const char* when;
        std::function<void(Queue&, Gate&, const Operation&)> cancel;
        int runs;
    } cases[] = {
        {"never", [](Queue& queue, Gate&, const Operation& o) { queue.addOperation(o); }, 1},
        {"before it is added",
            [](Queue& queue, Gate&, const Operation& o) {
                o->cancel();
                queue.addOperation(o);
            },
            0},
        {"waiting, twice",
            [](Queue& queue, Gate&, const Operation& o) {
                queue.addOperation(o);
                o->cancel();
                o->cancel();
            },
            0},
        {"waiting, with all others",
            [](Queue& queue, Gate&, const Operation& o) {
                queue.addOperation(o);
                queue.cancelAllOperations();
            },
            0},
        {"finished",
            [](Queue& queue, Gate& gate, const Operation& o) {
                queue.addOperation(o);
                gate.opened.release();
                queue.waitUntilAllOperationsAreFinished();
                o->cancel();
            },
            1},
    };
    for (const auto& [when, cancel, runs] : cases) {
        Fate fate;
        KXOperationQueue queue("cancelled");
        Gate gate(queue);
        const Operation operation = fate.make();
        cancel(queue, gate, operation);
        gate.opened.release();
        queue.waitUntilAllOperationsAreFinished();
        EXPECT_EQ(fate.runs, runs) << when;
        EXPECT_EQ(fate.completions, 1) << when;
    }
}

TEST(KXOperationQueue, CompletesOnceWhenCancelsMeetStarts)
{
    constexpr int count = 2000;
    Fate fate;
    {
        KXOperationQueue queue("raced", 4);
        for (int i = 0; i < count; ++i) {
            const auto operation = fate.make([&](KXOperation&) {});
            queue.addOperation(operation);
            if (i % 3 == 0)
                operation->cancel();
            if (i % 500 == 0)
                queue.cancelAllOperations();
        }
    }
    EXPECT_TRUE(processEventsUntil([&] { return fate.completions >= count; }));
    QCoreApplication::processEvents();
    EXPECT_EQ(fate.completions, count);
}

// Leaves the end to the test.
class Download : public KXAsyncOperation {
public:
    using KXAsyncOperation::complete;
    using KXAsyncOperation::KXAsyncOperation;
};

TEST(KXAsyncOperation, KeepsItsPlaceUntilItIsComplete)
{
    KXOperationQueue queue("downloads");
    Fate downloads, next;
    const auto download = downloads.make<Download>();
    queue.addOperation(download);
    queue.addOperation(next.make());
    EXPECT_TRUE(processEventsUntil([&] { return downloads.runs == 1; }));
    download->cancel();
    QCoreApplication::processEvents();
    EXPECT_FALSE(download->isFinished());
    EXPECT_EQ(next.runs, 0);

    download->complete();
    download->complete();
    queue.addOperation(downloads.make<Download>(
        [](KXOperation& self) { static_cast<Download&>(self).complete(); }));
    queue.waitUntilAllOperationsAreFinished();
    EXPECT_EQ(downloads.completions, 2);
    EXPECT_EQ(next.completions, 1);
}

TEST(KXOperationQueue, EndsWhileItsBlocksAskTheMainThread)
{
    Fate running, waiting, handedOn;
    int served = 0;
    const auto download = handedOn.make<Download>();
    {
        KXOperationQueue queue("ended", 2);
        queue.addOperation(download); // goes on elsewhere, so the queue doesn't wait for it
        QSemaphore started;
        queue.addOperation(running.make([&](KXOperation& self) {
            started.release();
            while (!self.isCancelled())
                syncPerformMainThreadBlock([] {});
            syncPerformMainThreadBlock([&] { ++served; });
            queue.addOperation(waiting.make()); // too late
        }));
        queue.addOperation(waiting.make());
        started.acquire();
    }
    EXPECT_EQ(served, 1);
    EXPECT_EQ(running.completions + waiting.completions, 0) << "within the end of the queue";
    download->complete();
    EXPECT_TRUE(processEventsUntil([&] {
        return running.completions == 1 && waiting.completions == 2 && handedOn.completions == 1;
    }));
    EXPECT_EQ(waiting.runs, 0);
}

TEST(KXOperationQueue, MayBeEndedByItsOwnOperation)
{
    Fate fate;
    auto queue = std::make_shared<KXOperationQueue>("own", 2);
    const std::weak_ptr<KXOperationQueue> life = queue;
    QSemaphore released;
    queue->addOperation(fate.make([&, owner = queue](KXOperation&) mutable {
        released.acquire();
        owner.reset();
    }));
    queue.reset();
    released.release();
    EXPECT_TRUE(processEventsUntil([&] { return fate.completions == 1; }));
    EXPECT_TRUE(life.expired());
}

// Runs until the program ends and then needs the application, which is gone before a static queue.
class Lasting : public KXOperation {
public:
    void cancel() override
    {
        KXOperation::cancel();
        m_cancelled.release();
    }

private:
    void main() override
    {
        m_cancelled.acquire();
        bool served = false;
        syncPerformMainThreadBlock([&] { served = isMainThread(); });
        if (!served || !QCoreApplication::instance())
            qFatal("A static queue has outlived the application.");
    }

    QSemaphore m_cancelled;
};

TEST(KXOperationQueue, EndsWithTheApplication)
{
    static KXOperationQueue queue("lasting");
    queue.addOperation(std::make_shared<Lasting>()); // fails at the end of the program
}
