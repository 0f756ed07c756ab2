#pragma once

#include "time/KXDelayedCall.h"

#include <functional>
#include <memory>

// Moves something over time, as a member of its owner.
class KXAnimation {
public:
    KXAnimation() = default;
    ~KXAnimation(); // stops
    KXAnimation(const KXAnimation&) = delete;
    KXAnimation& operator=(const KXAnimation&) = delete;

    // Step gets the progress from 0 to 1, slower at both ends, and 1 exactly once. The completion
    // always comes, in a later turn of the main loop: what it needs of the owner goes through the
    // owner's guard. Starting anew stops first.
    void start(double seconds, std::function<void(double progress)> step,
        std::function<void(bool finished)> completion = {});
    void stop(); // stays where it is; the completion gets false
    bool isRunning() const;

private:
    struct Run {
        double beginning, seconds;
        std::function<void(double)> step;
        std::function<void(bool)> completion;
    };
    void showFrame();
    void end(bool finished);

    std::shared_ptr<const Run> m_run; // while it runs
    KXDelayedCall m_nextFrame;
};
