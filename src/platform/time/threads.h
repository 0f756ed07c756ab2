#pragma once

#include <functional>
#include <memory>
#include <optional>

bool isMainThread();

void performMainThreadBlock(std::function<void()> f); // at once on the main thread, else queued

// The same, and waits. Never use it where the main thread may be waiting for the caller.
void syncPerformMainThreadBlock(std::function<void()> f);

// Runs f on a worker, then the completion on the main thread.
void performBackgroundBlock(std::function<void()> f, std::function<void()> mainThreadCompletion);

// The same for an f with a result, which the completion takes.
template <class F, class Completion, class T = std::invoke_result_t<F&>>
requires(!std::is_void_v<T>) void performBackgroundBlock(F f, Completion mainThreadCompletion)
{
    const auto result = std::make_shared<std::optional<T>>();
    const std::function<void()> work
        = [result, f = std::move(f)]() mutable { result->emplace(f()); };
    performBackgroundBlock(work, [result, completion = std::move(mainThreadCompletion)]() mutable {
        completion(std::move(**result));
    });
}

// Their completions may be still to come. The end of the application waits, too.
void waitForBackgroundBlocks();
