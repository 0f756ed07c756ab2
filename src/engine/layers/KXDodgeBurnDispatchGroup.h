#pragma once

#include <functional>

class KXOperationQueue;

// Waits for the work of dodge and burn strokes.
class KXDodgeBurnDispatchGroup {
public:
    static KXDodgeBurnDispatchGroup* shared();

    // Runs f once no stroke is being drawn any more, never within this call. Without a queue on the
    // main thread.
    void notifyOnQueue(KXOperationQueue* queue, std::function<void()> f);
};
