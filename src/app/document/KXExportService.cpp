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
    std::shared_ptr<void> sheet;
    std::stop_source cancelButton;

    using OnStop = std::stop_callback<std::function<void()>>;
    std::optional<OnStop> onStop, onCancelButton;

    bool isCancelled() const
    {
        return request.stop.stop_requested() || cancelButton.stop_requested();
    }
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
    const auto job = std::make_shared<Job>();
    job->request = request;
    job->callback = std::move(callback);
    job->change = m_change;
    m_waiting.push_back(job);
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
    if (!picture || job->isCancelled())
        return finish(job, Failure{localized("There is no picture to save.")});
    if (!request.silent)
        job->sheet = KXProgress::progressHold(m_document.appState()->currentWindow, "Processing...",
            [stop = job->cancelButton]() mutable { stop.request_stop(); });

    if (m_kept.image && m_kept.size == request.newSize.toSize()
        && m_kept.sharpenLevel == request.sharpenLevel)
        return convert(job, m_kept.image);
    m_kept = {};
    if (request.processor)
        return render(job, request.processor);
    picture->obtainSyncronizedCopyForExport(
        m_guard([=, this](const Processor& copy) { render(job, copy); }));
}

void KXExportService::render(const JobRef& job, const Processor& processor)
{
    const auto cancel = [processor] { processor->cancelImageProcessingOperations(); };
    job->onStop.emplace(job->request.stop, cancel);
    job->onCancelButton.emplace(job->cancelButton.get_token(), cancel);

    // A picture on its side is rendered like that, and none larger than it is.
    const int orientation = processor->orientation();
    const QSizeF asked = job->request.newSize;
    const QSizeF size = orientation > 4 ? asked.transposed() : asked, own = processor->imageSize();
    const bool isEnlarged = size.width() > own.width() || size.height() > own.height();
    const auto turn = [=](const Image& image) {
        const Image sized = isEnlarged ? image->resize(size) : image;
        return orientation > 1 ? sized->imageByApplyingOrientation(orientation) : sized;
    };
    const auto take = [=, this](const Image& image, const Image&, const Image&, QRectF, QSizeF,
                          const QString& reason) {
        processor->clearMemory();
        if (!image)
            return finish(job, Failure{reason});
        performBackgroundBlock([=] { return made([&] { return turn(image); }); },
            m_guard([=, this](const Result<Image>& upright) {
                if (!upright)
                    return finish(job, upright);
                if (job->change == m_change)
                    m_kept = {*upright, asked.toSize(), job->request.sharpenLevel};
                convert(job, *upright);
            }));
    };
    processor->processFullSizeImageWithColorspace(
        0, isEnlarged ? own : size, 16, true, true, true, true, m_guard(take));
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
        = job->isCancelled() ? Result<Image>(Failure{renderWasCancelled}) : image;
    job->onStop.reset();
    job->onCancelButton.reset();
    job->sheet = nullptr;
    m_running = nullptr;
    callLater(0, m_guard([this] { startNext(); }));
    job->callback(answer);
}
