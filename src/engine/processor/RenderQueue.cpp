#include "processor/RenderQueue.h"

#include "pictures/PictureMemory.h"
#include "rendering/KXVqrlService.h"
#include "rendering/RenderCache.h"
#include "rendering/keys.h"

#include <tbb/task_arena.h>

static constexpr int thumbnailSide = 512;

struct RenderQueue::Running {
    std::stop_source stop;
    std::atomic<bool> isAnswered = true;
};

RenderQueue::RenderQueue(Priority priority)
    : m_priority(priority)
    , m_queue(
          "renders", 1, priority == Background ? QThread::LowPriority : QThread::InheritPriority)
{
}

// The same object as long as the picture stays the same.
static KXImage::Ref thumbnailOf(
    const PictureState::Ref& picture, RenderCache& cache, std::stop_token stop)
{
    const Program program(picture);
    if (program.steps.empty())
        return nullptr;
    const quint64 key = joinedKeys(program.steps.back().key, qHash(QLatin1String("thumbnail"), 7));
    if (const auto known = cache.find<KXImage::Ref>(key))
        return *known;

    const QSizeF size = picture->croppedSize();
    RenderRequest request;
    request.region = QRectF(QPointF(), size);
    request.size = size.scaled(thumbnailSide, thumbnailSide, Qt::KeepAspectRatio)
                       .boundedTo(size)
                       .toSize()
                       .expandedTo(QSize(1, 1));
    request.isClamped = true;
    const auto image = render(picture, request, cache, stop);
    if (!image)
        return nullptr;
    cache.keep(key, std::make_shared<const KXImage::Ref>(*image), 4 << 20);
    return *image;
}

static RenderAnswer answerFor(const RenderJob& job, RenderCache& cache, std::stop_token stop)
{
    if (!job.wantsImage)
        return {.image = {},
            .thumbnail = thumbnailOf(job.picture, cache, stop),
            .original = {},
            .reason = {}};
    const auto image = render(job.picture, job.request, cache, stop);
    if (!image)
        return {.image = {}, .thumbnail = {}, .original = {}, .reason = image.error().text};
    RenderAnswer answer{.image = *image, .thumbnail = {}, .original = {}, .reason = {}};
    if (job.wantsThumbnail)
        answer.thumbnail = thumbnailOf(job.picture, cache, stop);
    if (job.wantsOriginal) {
        RenderRequest original = job.request;
        original.content = Program::Photograph;
        original.marksHighlights = original.marksShadows = false;
        original.overlayPixelsType = NoPixels;
        answer.original = render(job.picture, original, cache, stop).value_or(nullptr);
    }
    if (stop.stop_requested())
        return {.image = {}, .thumbnail = {}, .original = {}, .reason = renderWasCancelled};
    return answer;
}

static RenderAnswer answerInOwnCache(const RenderJob& job, std::stop_token stop)
{
    try {
        if (job.usesCache)
            return answerFor(job, sharedRenderCache(), stop);
        RenderCache cache(1 << 30);
        return answerFor(job, cache, stop);
    } catch (const std::exception& error) {
        return {.image = {}, .thumbnail = {}, .original = {}, .reason = failureFrom(error).text};
    }
}

// Threads stay in their arena between renders; a new one would have to collect them first.
static tbb::task_arena& arenaOf(RenderQueue::Priority priority)
{
    static tbb::task_arena shown(tbb::task_arena::automatic, 1, tbb::task_arena::priority::normal);
    static tbb::task_arena background(
        tbb::task_arena::automatic, 1, tbb::task_arena::priority::low);
    return priority == RenderQueue::Background ? background : shown;
}

RenderAnswer RenderQueue::run(const RenderJob& job) const { return answerInOwnCache(job, {}); }

void RenderQueue::add(RenderJob job, Done done)
{
    const auto running = std::make_shared<Running>();
    {
        const std::lock_guard guard(m_lock);
        std::erase_if(m_running, [](const auto& other) { return other.expired(); });
        m_running.push_back(running);
    }
    const auto answer = std::make_shared<RenderAnswer>();
    answer->reason = renderWasCancelled; // stays if the job never runs
    auto operation = std::make_shared<KXOperation>(
        "render", [job = std::move(job), running, answer, priority = m_priority](KXOperation&) {
            arenaOf(priority).execute(
                [&] { *answer = answerInOwnCache(job, running->stop.get_token()); });
        });
    operation->completionBlock = [running, answer, done = std::move(done)](KXOperation&) {
        if (running->isAnswered && done)
            done(std::move(*answer));
    };
    m_queue.addOperation(std::move(operation));
}

void RenderQueue::cancel()
{
    const std::lock_guard guard(m_lock);
    for (const auto& one : m_running)
        if (const auto running = one.lock())
            running->stop.request_stop();
    m_running.clear();
}

void RenderQueue::cancelWithoutAnswers()
{
    {
        const std::lock_guard guard(m_lock);
        for (const auto& one : m_running)
            if (const auto running = one.lock())
                running->isAnswered = false;
    }
    cancel();
}
