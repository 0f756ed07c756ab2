#pragma once

#include <functional>

// Calls f on the main thread when the system or a terminal asks the program to end. The second time
// it ends at once.
void handleQuitSignals(std::function<void()> f);
