#pragma once

#include "operations/KXCancelable.h"

#include <QString>

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

class KXOperationQueue;
class QThread;

// A piece of work for a KXOperationQueue, which keeps it until its completion block has run.
class KXOperation : public KXCancelable {
public:
    explicit KXOperation(QString name = {}, std::function<void(KXOperation&)> block = {});

    QString name;
    // On the main thread, once, also after a cancel; never within the call that ends the operation.
    std::function<void(KXOperation&)> completionBlock;

    // Any thread.
    void cancel() override; // waiting: never runs; running: isCancelled() becomes true
    bool isCancelled() const;
    bool isFinished() const; // also after a cancel

protected:
    virtual void main(); // runs the block

private:
    friend class KXAsyncOperation;
    friend class KXOperationQueue;
    friend void performQueuedOperation(const void*, std::shared_ptr<KXOperation>);

    enum class State { New, Waiting, Starting, Running, Finished };

    void run();
    void finish();
    void callCompletionBlock();

    // One lock for all operations and queues, since a queue may end before its operations. It is
    // never held while code of others runs or its objects end.
    static inline std::mutex s_lock;

    const std::function<void(KXOperation&)> m_block;
    std::atomic<bool> m_isCancelled = false;
    State m_state = State::New;
    const QThread* m_thread = nullptr; // the thread that is inside main(), or null
    bool m_isComplete = true; // false: keeps its place when main() has returned
    KXOperationQueue* m_queue = nullptr; // null again when the queue has ended
    std::shared_ptr<KXOperation> m_self; // from its queue until the completion block
};

// Goes on after main() has returned and keeps its place in the queue until complete().
class KXAsyncOperation : public KXOperation {
public:
    explicit KXAsyncOperation(QString name = {}, std::function<void(KXOperation&)> block = {});

protected:
    void complete(); // any thread, also within main(); may end this object
};
