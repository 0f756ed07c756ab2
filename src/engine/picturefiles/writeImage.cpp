#include "picturefiles/KXImageUtils.h"

#include "files/replacing.h"
#include "picturefiles/PictureWriter.h"
#include "picturefiles/WrittenFormat.h"
#include "picturefiles/newFileMetadata.h"
#include "picturefiles/properties.h"
#include "pictures/PictureMemory.h"
#include "pictures/converting.h"
#include "resources/KXSLocalization.h"

#include <QFileInfo>

static Density densityFrom(const QVariantMap& properties, const WrittenFormat& format)
{
    const QVariantMap tiff = properties["{TIFF}"].toMap();
    const Density dots{properties["DPIWidth"].toDouble(), properties["DPIHeight"].toDouble()};
    if (dots.x > 0 && !format.hasTypedResolution)
        return dots;
    const Density given{tiff["XResolution"].toDouble(), tiff["YResolution"].toDouble(),
        tiff["ResolutionUnit"].toInt() == 3};
    return given.x > 0 && tiff["ResolutionUnit"] != resolutionWithoutUnit ? given : dots;
}

static int depthFor(const cv::Mat& pixels, const QVariantMap& properties, int greatest)
{
    const int asked = properties["Depth"].toInt();
    return std::min(
        asked == 8 || asked == 16 || asked == 32 ? asked : depthOfPixels(pixels), greatest);
}

static WrittenPicture writtenPicture(const KXImage& image, const WrittenFormat& format,
    const QVariantMap& properties, const QVariantMap& metadata)
{
    const cv::Mat pixels = image.pixels();
    WrittenPicture picture;
    const int depth = depthFor(pixels, properties, format.depths.last());
    picture.pixels
        = depth == depthOfPixels(pixels) ? pixels : convertedPixels(pixels, {}, {}, depth);
    if (image.colorSpace() && !image.isMask())
        picture.icc = image.colorSpace()->icc();
    picture.density = densityFrom(properties, format);
    picture.quality = std::clamp(properties.value("Quality", picture.quality).toDouble(), 0., 1.);
    picture.tiffCompression = properties["{TIFF}"].toMap().value("Compression", 1).toInt();
    picture.metadata = newFileMetadata(metadataFromProperties(metadata), picture);
    return picture;
}

QString KXImageUtils::writeImage(const KXImage::Ref& image, const QString& path,
    const QString& typeIdentifier, const QVariantMap& properties, const QVariantMap& metadata)
{
    const WrittenFormat* format = WrittenFormat::withIdentifier(typeIdentifier);
    if (!format)
        return localized("Pictures can't be saved in this format.");
    if (!image || image->size().isEmpty())
        return localized("There is no picture to save.");
    if (QFileInfo(path).isDir())
        return localized("A folder has this name already.");

    try {
        const WrittenPicture picture = writtenPicture(*image, *format, properties, metadata);
        const Result<> written = replaceItem(path, [&](const QString& item) {
            const Result<> done = format->write(picture, item);
            return done ? reachDisk(item) : done;
        });
        return written ? QString() : written.error().text;
    } catch (const std::exception& error) {
        return failureFrom(error).text;
    }
}
