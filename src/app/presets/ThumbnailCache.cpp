#include "presets/ThumbnailCache.h"

#include "picturefiles/KXImageUtils.h"
#include "time/threads.h"

#include <QCache>
#include <QDateTime>
#include <QFileInfo>

static constexpr int kMostPixels = 50 * 600 * 600; // or thousands of tiny pictures

// Of files that are read at once: eight small ones, or three large ones, as most kinds of these can
// only be read at full size.
static constexpr qint64 kMostBytes = 60 << 20;

namespace {

struct Thumbnail {
    KXImage::Ref image;
    int side; // as asked for; the picture may be smaller
};

struct Request {
    int side;
    ThumbnailCache::Completion completion;
    std::stop_token stop;
};

struct Load {
    QString path;
    qint64 bytes = 0; // that it counts
    QList<Request> requests;
};

} // namespace

static QCache<QString, Thumbnail>& store()
{
    static QCache<QString, Thumbnail> thumbnails(kMostPixels);
    return thumbnails;
}

static QHash<QString, Load>& loads() // by the key of the file
{
    static QHash<QString, Load> loads;
    return loads;
}

static QStringList& waitingLoads() // their keys
{
    static QStringList keys;
    return keys;
}

static qint64 bytesUnderWay = 0;
static void startWaiting();

static void finishLoad(const QString& key, const Thumbnail& thumbnail)
{
    if (const KXImage::Ref& image = thumbnail.image)
        store().insert(
            key, new Thumbnail(thumbnail), int(image->imageWidth() * image->imageHeight()));
    const Load load = loads().take(key);
    bytesUnderWay -= load.bytes;
    for (const Request& request : load.requests) {
        if (thumbnail.image && request.side > thumbnail.side)
            ThumbnailCache::getCachedThumbForPath(
                load.path, request.side, request.completion, request.stop);
        else
            request.completion(thumbnail.image);
    }
    startWaiting();
}

static void startWaiting()
{
    while (!waitingLoads().isEmpty()) {
        const QString key = waitingLoads().first();
        Load& load = loads()[key];
        load.requests.removeIf(
            [](const Request& request) { return request.stop.stop_requested(); });
        if (!load.requests.isEmpty() && bytesUnderWay + load.bytes > kMostBytes)
            return;
        waitingLoads().removeFirst();
        if (load.requests.isEmpty()) {
            loads().remove(key);
            continue;
        }
        bytesUnderWay += load.bytes;
        const int side = std::ranges::max(load.requests, {}, &Request::side).side;
        performBackgroundBlock(
            [path = load.path, side] { return KXImageUtils::thumbCGImageWithPath(path, side); },
            [=](const KXImage::Ref& image) {
                finishLoad(key, {image, side});
            });
    }
}

// A file that was edited meanwhile is another one.
static QString keyOf(const QFileInfo& file)
{
    return file.filePath() + '/' + QString::number(file.lastModified().toMSecsSinceEpoch());
}

void ThumbnailCache::getCachedThumbForPath(
    const QString& path, int maxSide, Completion completion, std::stop_token stop)
{
    const QFileInfo file(path);
    if (!file.exists())
        return completion(nullptr);

    const QString key = keyOf(file);
    const Thumbnail* stored = store().object(key);
    if (stored && stored->side >= maxSide)
        return completion(KXImage::Ref(stored->image));

    Load& load = loads()[key];
    load.requests << Request{maxSide, std::move(completion), std::move(stop)};
    if (load.requests.size() > 1)
        return;
    load.path = path;
    load.bytes = std::clamp(file.size(), kMostBytes / 8, kMostBytes / 3);
    waitingLoads() << key;
    startWaiting();
}

KXImage::Ref ThumbnailCache::storedImageForPath(const QString& path)
{
    const Thumbnail* stored = store().object(keyOf(QFileInfo(path)));
    return stored ? stored->image : nullptr;
}
