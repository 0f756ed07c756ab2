#pragma once

#include "operations/KXOperationQueue.h"
#include "rendering/Renderer.h"

#include <array>

// What was asked for; the rest is null.
struct RenderAnswer {
    KXImage::Ref image{};
    KXImage::Ref thumbnail{}; // of the whole cropped picture
    KXImage::Ref original{};
    QString reason{}; // why there is no image; renderWasCancelled needs no mention
};

// Renders on workers. Answers come on the main thread, in each lane in the order of the requests.
class RenderQueue {
public:
    using Receiver = std::function<void(const RenderAnswer&)>;

    ~RenderQueue(); // nobody hears of what isn't ready

    void add(RenderRequest request, Receiver receiver);
    static RenderAnswer run(const RenderRequest& request); // at once, on this thread

private:
    std::stop_source m_end;
    std::array<KXOperationQueue, 3> m_lanes{KXOperationQueue("shown renders"),
        KXOperationQueue("rough renders"),
        KXOperationQueue("background renders", 1, QThread::LowPriority)};
};
