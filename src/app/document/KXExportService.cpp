#include "document/KXExportService.h"

#include "document/KXDocument.h"
#include "document/uprightRender.h"
#include "resources/KXSLocalization.h"
#include "sheets/KXProgress.h"
#include "time/threads.h"

struct KXExportService::Job {
    Request request;
    Kind kind;
    Callback callback;
    quint64 change; // the latest when it was asked for
    std::shared_ptr<void> sheet{};
    std::stop_source stop{}; // by the caller or by the sheet's button
    std::stop_callback<std::function<void()>> onStop{
        request.stop, [stop = stop]() mutable { stop.request_stop(); }};
};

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
    const Kind kind{request.newSize.toSize(), request.colorSpace, request.profile, request.depth,
        request.sharpenLevel};
    m_waiting.push_back(JobRef(new Job{request, kind, std::move(callback), m_change}));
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

    if (m_kept.image && m_kept.kind == job->kind)
        return finish(job, m_kept.image);
    m_kept = {};
    // A copy renders beside the canvas.
    render(job, request.processor ? request.processor : picture->makeCopy());
}

void KXExportService::render(const JobRef& job, const Processor& processor)
{
    const Request& request = job->request;
    const auto take = [=, this](const Result<Image>& image) {
        if (image && job->change == m_change)
            m_kept = {*image, job->kind};
        finish(job, image);
    };
    renderUpright(processor, request.newSize,
        {.colorSpace = request.colorSpace,
            .profile = request.profile,
            .depth = request.depth,
            .usesCache = false,
            .stop = job->stop.get_token()},
        m_guard(take));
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
