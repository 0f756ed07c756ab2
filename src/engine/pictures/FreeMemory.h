#pragma once

#include <QString>

// What this program can still get of the computer's memory, or of its share in a container.
struct FreeMemory {
    double bytes = 0; // without making other programs slow
    double withSwap = 0; // beyond it the system ends a program

    static FreeMemory now(); // any thread
    bool holds(double more) const { return more <= withSwap * 0.9; } // others need some, too
    static inline QString systemFolder; // tests put another system there
};
