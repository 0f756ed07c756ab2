#pragma once

// While it lives, time stands still and delayed calls wait for advance().
class KXTestClock {
public:
    KXTestClock();
    ~KXTestClock();
    KXTestClock(const KXTestClock&) = delete;
    KXTestClock& operator=(const KXTestClock&) = delete;

    void advance(double seconds); // runs what falls due, in order of time, also what that starts
};
