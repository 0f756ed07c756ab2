#include "window/samplePictures.h"

#include "document/KXCommonHelper.h"
#include "document/RWCommon.h"
#include "picturefiles/KXImageUtils.h"

#include <QPainterPath>

QStringList samplePictures()
{
    const QString path = RWCommon::sampleImageFolderPath();
    if (path.isEmpty())
        return {};
    QStringList patterns;
    for (const QString& extension : KXCommonHelper::imageExtensions())
        patterns << "*." + extension;
    const QDir folder(path);
    QStringList pictures;
    for (const QString& name : folder.entryList(patterns, QDir::Files, QDir::Name))
        pictures << folder.filePath(name);
    return pictures;
}

// Covers the place; what stands out is cut off.
static void paintPicture(QPainter& painter, const QImage& picture, const QRectF& place)
{
    const QSizeF shown = place.size().scaled(picture.size(), Qt::KeepAspectRatio);
    QRectF part({}, shown);
    part.moveCenter(QRectF(picture.rect()).center());
    painter.drawImage(place, picture, part);
}

QImage stripOfPictures(const QStringList& paths, QSize size, double ratio)
{
    QImage strip((QSizeF(size) * ratio).toSize(), QImage::Format_ARGB32_Premultiplied);
    strip.fill(Qt::transparent);
    QPainter painter(&strip);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    QPainterPath shape;
    shape.addRoundedRect(strip.rect(), 6 * ratio, 6 * ratio);
    painter.setClipPath(shape);

    const double gap = std::round(2 * ratio);
    const double width = (strip.width() + gap) / double(paths.size());
    for (qsizetype i = 0; i < paths.size(); ++i) {
        const QRectF place(i * width, 0, width - gap, strip.height());
        const auto picture = KXImageUtils::thumbCGImageWithPath(paths[i], int(2 * width));
        if (picture)
            paintPicture(painter, picture->CGImage(), place);
    }
    strip.setDevicePixelRatio(ratio);
    return strip;
}
