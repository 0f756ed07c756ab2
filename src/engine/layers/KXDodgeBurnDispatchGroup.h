#pragma once

#include <functional>
#include <memory>

class KXOperationQueue;

// Knows whether strokes of dodge and burn are being drawn. Main thread.
class KXDodgeBurnDispatchGroup {
public:
    static KXDodgeBurnDispatchGroup* shared();

    std::shared_ptr<void> beginStroke(); // it lasts as long as what is returned

    // Runs f once no stroke lasts any more, never within this call. Without a queue on the main
    // thread.
    void notifyOnQueue(KXOperationQueue* queue, std::function<void()> f);

private:
    void runWaiting();

    std::weak_ptr<void> m_strokes;
    std::vector<std::function<void()>> m_waiting;
};
