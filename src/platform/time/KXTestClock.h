#pragma once

// While it lives, time stands still and delayed calls wait for advance().
class KXTestClock {
public:
    KXTestClock();
    ~KXTestClock();
    KXTestClock(const KXTestClock&) = delete;
    KXTestClock& operator=(const KXTestClock&) = delete;

    // Runs what falls due, in order of time, and what those calls start.
    void advance(double seconds);
};
