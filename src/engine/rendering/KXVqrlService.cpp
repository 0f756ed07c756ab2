#include "rendering/KXVqrlService.h"

#include "rendering/RenderCache.h"

#include <QFile>
#include <QJsonDocument>
#include <QJsonObject>

#include <tbb/global_control.h>

#include <unistd.h>

// Enough for some steps back. A larger cache would not be faster, because new results reuse the
// memory of dropped ones.
static size_t defaultCacheBytes()
{
    const size_t memory = size_t(sysconf(_SC_PHYS_PAGES)) * size_t(sysconf(_SC_PAGE_SIZE));
    return std::clamp(memory / 16, size_t(256) << 20, size_t(768) << 20);
}

RenderCache& sharedRenderCache()
{
    static RenderCache cache(defaultCacheBytes());
    return cache;
}

static void limitThreads(int count)
{
    static std::unique_ptr<tbb::global_control> limit;
    limit = std::make_unique<tbb::global_control>(
        tbb::global_control::max_allowed_parallelism, size_t(count));
}

bool KXVqrlProcessorConfigManager::loadFromFile(const QString& path, QString* error)
{
    if (path.isEmpty())
        return true;
    QFile file(path);
    QJsonParseError problem;
    const bool isOpen = file.open(QIODevice::ReadOnly);
    const QJsonDocument document = QJsonDocument::fromJson(file.readAll(), &problem);
    if (!isOpen || !document.isObject()) {
        if (error)
            *error = isOpen ? problem.errorString() : file.errorString();
        return false;
    }
    if (const int threads = document["threads"].toInt(); threads > 0)
        limitThreads(threads);
    if (const int megabytes = document["cacheMegabytes"].toInt(); megabytes > 0)
        sharedRenderCache().setByteLimit(size_t(megabytes) << 20);
    return true;
}

void KXVqrlService::vqrlInitWithResourcePath(const QString&) { sharedRenderCache(); }
