#pragma once

#include "operations/KXOperationQueue.h"
#include "rendering/Renderer.h"

struct RenderJob {
    PictureState::Ref picture;
    RenderRequest request;
    bool wantsOriginal = false; // the same region before the first filter
    bool wantsThumbnail = true;
    bool wantsImage = true; // else the thumbnail alone
    bool usesCache = true;
};

struct RenderAnswer {
    KXImage::Ref image; // null when there is a reason, or none was wanted
    KXImage::Ref thumbnail; // of the whole cropped picture
    KXImage::Ref original;
    QString reason;
};

// The renders of one processor. Answers come in the order of the jobs, on the main thread; a
// cancelled job answers soon, with the cancel as its reason.
class RenderQueue {
public:
    using Done = std::function<void(RenderAnswer)>;

    enum Priority { Shown, Background };
    explicit RenderQueue(Priority priority = Shown);

    void add(RenderJob job, Done done);
    RenderAnswer run(const RenderJob& job) const; // at once, on this thread

    // Any thread. The queue stays usable.
    void cancel();
    void cancelWithoutAnswers();

private:
    struct Running;

    const Priority m_priority;
    std::mutex m_lock;
    std::vector<std::weak_ptr<Running>> m_running; // running or waiting
    KXOperationQueue m_queue; // last, since its operations use the rest
};
