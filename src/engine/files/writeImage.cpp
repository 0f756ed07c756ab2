#include "files/KXImageUtils.h"

#include "files/PictureWriter.h"
#include "files/newFileMetadata.h"
#include "files/properties.h"
#include "files/replacing.h"
#include "pictures/PictureMemory.h"
#include "pictures/converting.h"
#include "resources/KXSLocalization.h"
#include "resources/KXTypeIdentifier.h"

#include <QFileInfo>

struct WrittenType {
    const char* identifier;
    int greatestDepth;
    Result<> (*write)(const WrittenPicture&, const QString& path);
};

static const WrittenType types[] = {
    {"public.jpeg", 8, writeJpeg},
    {"public.jpeg-2000", 16, writeJpeg2000},
    {"public.png", 16, writePng},
    {"public.tiff", 32, writeTiff},
    {"com.adobe.pdf", 8, writePdf},
    {"com.adobe.photoshop-image", 16, writePhotoshop},
};

static Density densityFrom(const QVariantMap& properties, bool isTiff)
{
    const QVariantMap tiff = properties["{TIFF}"].toMap();
    const Density dots{properties["DPIWidth"].toDouble(), properties["DPIHeight"].toDouble()};
    if (dots.x > 0 && !isTiff)
        return dots;
    const Density given{tiff["XResolution"].toDouble(), tiff["YResolution"].toDouble(),
        tiff["ResolutionUnit"].toInt() == 3};
    return given.x > 0 ? given : dots;
}

static int depthFor(const cv::Mat& pixels, const QVariantMap& properties, int greatest)
{
    const int asked = properties["Depth"].toInt();
    return std::min(
        asked == 8 || asked == 16 || asked == 32 ? asked : depthOfPixels(pixels), greatest);
}

static WrittenPicture writtenPicture(const KXImage& image, const WrittenType& type,
    const QVariantMap& properties, const QVariantMap& metadata)
{
    const cv::Mat pixels = image.pixels();
    WrittenPicture picture;
    const int depth = depthFor(pixels, properties, type.greatestDepth);
    picture.pixels
        = depth == depthOfPixels(pixels) ? pixels : convertedPixels(pixels, {}, {}, depth);
    if (image.colorSpace() && !image.isMask())
        picture.icc = image.colorSpace()->icc();
    picture.density = densityFrom(properties, type.write == writeTiff);
    picture.quality = std::clamp(properties.value("Quality", picture.quality).toDouble(), 0., 1.);
    picture.tiffCompression = properties["{TIFF}"].toMap().value("Compression", 1).toInt();
    picture.metadata = newFileMetadata(metadataFromProperties(metadata), picture);
    return picture;
}

QString KXImageUtils::writeImage(const KXImage::Ref& image, const QString& path,
    const QString& typeIdentifier, const QVariantMap& properties, const QVariantMap& metadata)
{
    const auto type = std::ranges::find_if(types, [&](const WrittenType& candidate) {
        return KXTypeIdentifier::isEqual(candidate.identifier, typeIdentifier);
    });
    if (type == std::end(types))
        return localized("Pictures can't be saved in this format.");
    if (!image || image->size().isEmpty())
        return localized("There is no picture to save.");
    if (QFileInfo(path).isDir())
        return localized("A folder has this name already.");

    try {
        const WrittenPicture picture = writtenPicture(*image, *type, properties, metadata);
        const Result<> written = replaceItem(path, [&](const QString& item) {
            const Result<> done = type->write(picture, item);
            return done ? reachDisk(item) : done;
        });
        return written ? QString() : written.error().text;
    } catch (const std::exception& error) {
        return failureFrom(error).text;
    }
}
