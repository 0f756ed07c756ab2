#pragma once

#include <functional>

bool isMainThread();

void performMainThreadBlock(std::function<void()> f); // at once on the main thread, else queued

// The same, and waits. Never use it where the main thread may be waiting for the caller.
void syncPerformMainThreadBlock(std::function<void()> f);

// Runs f on a worker, then the completion on the main thread.
void performBackgroundBlock(std::function<void()> f, std::function<void()> mainThreadCompletion);

// Their completions may be still to come. The end of the application waits, too.
void waitForBackgroundBlocks();
