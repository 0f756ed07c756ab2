#include "rendering/RenderQueue.h"

#include "pictures/PictureMemory.h"
#include "rendering/KXVqrlService.h"
#include "rendering/RenderCache.h"
#include "rendering/keys.h"

#include <tbb/task_arena.h>

static constexpr int thumbnailSide = 512;

static KXImage::Ref thumbnailFor(const RenderRequest& request, RenderCache& cache)
{
    const quint64 picture = Program(request.picture, Program::Everything, request.mapSide).key();
    if (picture == 0)
        return nullptr;
    const quint64 key = joinedKeys(picture, qHash(QLatin1String("thumbnail"), 7));
    if (const auto known = cache.find<KXImage::Ref>(key))
        return *known;

    const auto image = render({.picture = request.picture,
                                  .longestSide = thumbnailSide,
                                  .mapSide = request.mapSide,
                                  .isClamped = true,
                                  .stop = request.stop},
        cache);
    if (!image)
        return nullptr;
    cache.keep(key, std::make_shared<const KXImage::Ref>(*image), 4 << 20);
    return *image;
}

static KXImage::Ref originalFor(RenderRequest request, RenderCache& cache)
{
    request.content = Program::Photograph;
    request.marksHighlights = request.marksShadows = false;
    request.overlayPixelsType = NoPixels;
    return render(request, cache).value_or(nullptr);
}

static RenderAnswer answerTo(const RenderRequest& request, RenderCache& cache)
{
    RenderAnswer answer;
    if (request.wantsImage) {
        const auto image = render(request, cache);
        if (!image)
            return {.reason = image.error().text};
        answer.image = *image;
    }
    if (request.wantsThumbnail)
        answer.thumbnail = thumbnailFor(request, cache);
    if (request.wantsOriginal)
        answer.original = originalFor(request, cache);
    if (request.stop.stop_requested())
        return {.reason = renderWasCancelled};
    return answer;
}

RenderAnswer RenderQueue::run(const RenderRequest& request)
{
    try {
        if (request.cache)
            return answerTo(request, *request.cache);
        if (request.usesCache)
            return answerTo(request, sharedRenderCache());
        RenderCache cache(1 << 30);
        return answerTo(request, cache);
    } catch (const std::exception& error) {
        return {.reason = failureFrom(error).text};
    }
}

// Threads stay in their arena between renders; a new one would have to collect them first.
static tbb::task_arena& arenaOf(RenderLane lane)
{
    static tbb::task_arena shown(tbb::task_arena::automatic, 1, tbb::task_arena::priority::normal);
    static tbb::task_arena background(
        tbb::task_arena::automatic, 1, tbb::task_arena::priority::low);
    return lane == RenderLane::Background ? background : shown;
}

RenderQueue::~RenderQueue() { m_end.request_stop(); }

void RenderQueue::add(RenderRequest request, Receiver receiver)
{
    KXOperationQueue& lane = m_lanes[size_t(request.lane)];
    const auto answer = std::make_shared<RenderAnswer>();
    auto operation = std::make_shared<KXOperation>("render",
        [request = std::move(request), answer, end = m_end.get_token()](KXOperation&) mutable {
            std::stop_source either;
            const auto stop = [&] { either.request_stop(); };
            const std::stop_callback onCancel(request.stop, stop), onEnd(end, stop);
            request.stop = either.get_token();
            arenaOf(request.lane).execute([&] { *answer = run(request); });
        });
    operation->completionBlock
        = [answer, receiver = std::move(receiver), end = m_end.get_token()](KXOperation&) {
              if (!end.stop_requested())
                  receiver(*answer);
          };
    lane.addOperation(std::move(operation));
}
