#pragma once

#include <functional>

// Calls f on the main thread when the system or a terminal asks the program to end. A second
// request ends the program at once.
void handleQuitSignals(std::function<void()> f);
