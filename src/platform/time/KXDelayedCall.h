#pragma once

#include <functional>
#include <memory>

double currentTime(); // seconds; stands still under a KXTestClock

// Calls f once, later. With 0 seconds that is the next turn of the main loop.
void callLater(double seconds, std::function<void()> f);

// At most one pending call, which ends with its owner.
class KXDelayedCall {
public:
    KXDelayedCall() = default;
    ~KXDelayedCall();
    KXDelayedCall(const KXDelayedCall&) = delete;
    KXDelayedCall& operator=(const KXDelayedCall&) = delete;

    void start(double seconds, std::function<void()> f); // replaces the pending one
    void cancel();
    bool isPending() const;

private:
    std::weak_ptr<std::function<void()>> m_call;
};
