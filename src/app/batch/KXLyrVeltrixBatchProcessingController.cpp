#include "batch/KXLyrVeltrixBatchProcessingController.h"

#include "batch/newNames.h"
#include "classes/classes.h"
#include "picturefiles/Shot.h"
#include "pictures/FreeMemory.h"
#include "pictures/PictureMemory.h"
#include "time/threads.h"

#include <thread>

static const bool registered
    = registerClass<KXLyrVeltrixBatchProcessingController, KXBatchProcessingController>();

// ---- memory

// What making an item takes at its peak: camera files need the most.
static double bytesFor(const BatchItem& item)
{
    const QSize size = Shot::ofFile(item.source().toLocalFile()).size;
    const double pixels = double(size.width()) * size.height(), photographs = item.urls.size();
    return pixels * (24 + 10 * photographs);
}

bool KXLyrVeltrixBatchProcessingController::hasRoomFor(double bytes) const
{
    // Each item uses all cores for most of its way; the others fill the gaps.
    const size_t mostAtOnce = std::max(1u, (std::thread::hardware_concurrency() + 1) / 3);
    double taken = 0;
    for (const Running& running : m_running)
        taken += running.bytes;
    return m_running.empty()
        || (m_running.size() < mostAtOnce && taken + bytes <= m_freeBytes * 0.7);
}

// ---- the run

KXLyrVeltrixBatchProcessingController::~KXLyrVeltrixBatchProcessingController()
{
    completionHandler = {};
    cancelProcessBlock = {};
    cancelProcessing();
}

void KXLyrVeltrixBatchProcessingController::processImages()
{
    m_run = std::make_shared<KXGuard>();
    m_order = std::make_shared<BatchOrder>(order);
    m_freeBytes = FreeMemory::now().bytes;
    m_isStopped = false;
    m_waiting.assign(items.begin(), items.end());

    const auto named = std::make_shared<std::vector<BatchItem>>(items);
    performBackgroundBlock([=, options = order.options] { return nameNewFiles(*named, options); },
        (*m_run)([=, this](bool mayBegin) {
            if (!mayBegin)
                return complete();
            m_waiting.assign(named->begin(), named->end());
            startNext();
        }));
}

void KXLyrVeltrixBatchProcessingController::startNext()
{
    while (!m_waiting.empty() && !m_isStopped) {
        const double bytes = bytesFor(m_waiting.front());
        if (!hasRoomFor(bytes))
            return;
        const BatchItem item = std::move(m_waiting.front());
        m_waiting.pop_front();
        start(item, bytes);
    }
    if (m_running.empty())
        complete();
}

void KXLyrVeltrixBatchProcessingController::start(const BatchItem& item, double bytes)
{
    using namespace std::chrono;
    const auto work = std::make_shared<ItemWork>(item, m_order);
    if (previewBlock && steady_clock::now() - m_lastPreview > 1s) {
        m_lastPreview = steady_clock::now();
        work->previewIsReady
            = (*m_run)([this, item](const KXImage::Ref& preview) { previewBlock(item, preview); });
    }
    m_running.push_back({work, bytes});
    if (imageStartProcessBlock)
        imageStartProcessBlock(item);
    work->start((*m_run)([this, work = work.get()](const Result<>& done) { finish(work, done); }));
}

void KXLyrVeltrixBatchProcessingController::finish(const ItemWork* work, const Result<>& done)
{
    const auto place = std::ranges::find(
        m_running, work, [](const Running& running) { return running.work.get(); });
    const std::shared_ptr<ItemWork> finished = std::move(place->work);
    m_running.erase(place);
    if (imageEndProcessBlock)
        imageEndProcessBlock(finished->item, done);
    startNext();
}

void KXLyrVeltrixBatchProcessingController::stopProcessing() { m_isStopped = true; }

void KXLyrVeltrixBatchProcessingController::cancelProcessing()
{
    if (!m_run)
        return;
    for (const Running& running : m_running)
        running.work->cancel();
    if (const auto report = cancelProcessBlock)
        report();
    complete();
}

void KXLyrVeltrixBatchProcessingController::complete()
{
    m_run = nullptr; // what was cancelled has nobody to tell
    std::vector<BatchItem> unprocessed;
    for (const Running& running : std::exchange(m_running, {}))
        unprocessed.push_back(running.work->item);
    for (const BatchItem& item : std::exchange(m_waiting, {}))
        unprocessed.push_back(item);
    performBackgroundBlock(&PictureMemory::giveBack, [] {});
    if (const auto report = completionHandler)
        report(unprocessed);
}
