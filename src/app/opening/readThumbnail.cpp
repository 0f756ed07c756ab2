#include "opening/readThumbnail.h"

#include "document/KXCommonHelper.h"
#include "files/KXZipArchiveHelper.h"
#include "presets/ThumbnailCache.h"
#include "time/threads.h"

#include <QFileInfo>

// A document has its own small picture, whether it is a folder or one file.
void readThumbnail(const QString& path, int side, const std::function<void(const QImage&)>& answer)
{
    static constexpr char inDocument[] = "Contents/Thumbnail";
    const QFileInfo file(path);
    if (file.isFile() && KXCommonHelper::isAllowedDocumentExtension(file.suffix()))
        return performBackgroundBlock(
            [=] { return QImage::fromData(KXZipArchiveHelper::fileInArchive(path, inDocument)); },
            answer);
    ThumbnailCache::getCachedThumbForPath(file.isDir() ? path + '/' + inDocument : path, side,
        [=](const KXImage::Ref& image) { answer(image ? image->CGImage() : QImage()); });
}
