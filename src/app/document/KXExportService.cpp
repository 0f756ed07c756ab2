#include "document/KXExportService.h"

#include "document/KXDocument.h"
#include "pictures/PictureMemory.h"
#include "rendering/Renderer.h"
#include "resources/KXSLocalization.h"
#include "sheets/KXProgress.h"
#include "time/threads.h"

struct KXExportService::Job {
    Request request;
    Callback callback;
    quint64 change; // the latest when it was asked for
    std::shared_ptr<void> sheet{};
    std::stop_source stop{}; // by the caller or by the sheet's button
    std::stop_callback<std::function<void()>> onStop{
        request.stop, [stop = stop]() mutable { stop.request_stop(); }};
};

static Result<KXImage::Ref> made(const std::function<KXImage::Ref()>& make)
{
    try {
        return make();
    } catch (const std::exception& error) {
        return failureFrom(error);
    }
}

KXExportService::KXExportService(KXDocument& document)
    : m_document(document)
{
    m_observers.add(kKXImageProcessorStateDidChange, {}, [this] {
        ++m_change;
        m_kept = {};
    });
}

void KXExportService::generateImageForExport(const Request& request, Callback callback)
{
    m_waiting.push_back(JobRef(new Job{request, std::move(callback), m_change}));
    callLater(0, m_guard([this] { startNext(); }));
}

void KXExportService::startNext()
{
    if (m_running || m_waiting.empty())
        return;
    const JobRef job = m_running = m_waiting.front();
    m_waiting.pop_front();
    const Request& request = job->request;
    const Processor picture = m_document.imageProcessor();
    if (!picture || job->stop.stop_requested())
        return finish(job, Failure{localized("There is no picture to save.")});
    if (!request.silent)
        job->sheet = KXProgress::progressHold(m_document.appState()->currentWindow, "Processing...",
            [stop = job->stop]() mutable { stop.request_stop(); });

    if (m_kept.image && m_kept.size == request.newSize.toSize()
        && m_kept.sharpenLevel == request.sharpenLevel)
        return convert(job, m_kept.image);
    m_kept = {};
    // A copy renders beside the canvas.
    render(job, request.processor ? request.processor : picture->makeCopy());
}

void KXExportService::render(const JobRef& job, const Processor& processor)
{
    // A picture on its side is rendered like that, and none larger than it is.
    const int orientation = processor->orientation();
    const QSizeF asked = job->request.newSize;
    const QSizeF size = orientation > 4 ? asked.transposed() : asked, own = processor->imageSize();
    const bool isEnlarged = size.width() > own.width() || size.height() > own.height();
    const auto turn = [=](const Image& image) {
        const Image sized = isEnlarged ? image->resize(size) : image;
        return orientation > 1 ? sized->imageByApplyingOrientation(orientation) : sized;
    };
    const auto take = [=, this](const RenderAnswer& answer) {
        processor->clearMemory();
        if (!answer.image)
            return finish(job, Failure{answer.reason});
        const Image image = answer.image;
        performBackgroundBlock([=] { return made([&] { return turn(image); }); },
            m_guard([=, this](const Result<Image>& upright) {
                if (!upright)
                    return finish(job, upright);
                if (job->change == m_change)
                    m_kept = {*upright, asked.toSize(), job->request.sharpenLevel};
                convert(job, *upright);
            }));
    };
    processor->render({.size = (isEnlarged ? own : size).toSize(),
                          .depth = 16,
                          .usesCache = false,
                          .stop = job->stop.get_token()},
        m_guard(take));
}

void KXExportService::convert(const JobRef& job, const Image& image)
{
    const int colorSpace = job->request.colorSpace, depth = job->request.depth;
    if (colorSpace == 0 && depth == 16)
        return finish(job, image);
    performBackgroundBlock(
        [=] { return made([&] { return image->converted(colorSpace, depth); }); },
        m_guard([=, this](const Result<Image>& converted) { finish(job, converted); }));
}

// The window is free by the time that the caller hears of it, and the next request may come from
// there.
void KXExportService::finish(const JobRef& job, const Result<Image>& image)
{
    const Result<Image> answer
        = job->stop.stop_requested() ? Result<Image>(Failure{renderWasCancelled}) : image;
    job->sheet = nullptr;
    m_running = nullptr;
    callLater(0, m_guard([this] { startNext(); }));
    job->callback(answer);
}
