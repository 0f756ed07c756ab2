#include "presets/ThumbnailCache.h"

#include "picturefiles/KXImageUtils.h"
#include "time/threads.h"

#include <QCache>
#include <QDateTime>
#include <QFileInfo>

static constexpr int kMostPictures = 50;
static constexpr int kUsualPixels = 600 * 600; // a larger picture takes the place of several

namespace {

struct Thumbnail {
    KXImage::Ref image;
    int side; // as asked for; the picture may be smaller
};

struct Request {
    QString path;
    int side;
    ThumbnailCache::Completion completion;
};

} // namespace

static QCache<QString, Thumbnail>& store()
{
    static QCache<QString, Thumbnail> thumbnails(kMostPictures * kUsualPixels);
    return thumbnails;
}

static QHash<QString, QList<Request>>& requestsOfLoads() // by the key of each running load
{
    static QHash<QString, QList<Request>> requests;
    return requests;
}

static void finishLoad(const QString& key, const Thumbnail& thumbnail)
{
    if (const KXImage::Ref& image = thumbnail.image) {
        const int pixels = int(image->imageWidth() * image->imageHeight());
        store().insert(key, new Thumbnail(thumbnail), std::max(kUsualPixels, pixels));
    }
    for (const Request& request : requestsOfLoads().take(key)) {
        if (thumbnail.image && request.side > thumbnail.side)
            ThumbnailCache::getCachedThumbForPath(request.path, request.side, request.completion);
        else
            request.completion(thumbnail.image);
    }
}

void ThumbnailCache::getCachedThumbForPath(const QString& path, int maxSide, Completion completion)
{
    const QFileInfo file(path);
    if (!file.exists())
        return completion(nullptr);

    // A file that was edited meanwhile is another one.
    const QString key = path + '/' + QString::number(file.lastModified().toMSecsSinceEpoch());
    const Thumbnail* stored = store().object(key);
    if (stored && stored->side >= maxSide)
        return completion(KXImage::Ref(stored->image));

    QList<Request>& requests = requestsOfLoads()[key];
    requests << Request{path, maxSide, std::move(completion)};
    if (requests.size() > 1)
        return;
    performBackgroundBlock([=] { return KXImageUtils::thumbCGImageWithPath(path, maxSide); },
        [=](const KXImage::Ref& image) {
            finishLoad(key, {image, maxSide});
        });
}
