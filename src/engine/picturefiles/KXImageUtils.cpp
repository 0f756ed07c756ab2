#include "picturefiles/KXImageUtils.h"

#include "picturefiles/properties.h"
#include "picturefiles/thumbnail.h"

bool KXImageUtils::canOpenImageAtURL(const QUrl& url)
{
    return PictureHeader::fromFile(url.toLocalFile()).has_value();
}

QSizeF KXImageUtils::sizeForImageWithPath(const QString& path)
{
    return sizeForImageSource(path, true);
}

QSizeF KXImageUtils::sizeForImageSource(const QString& path, bool applyOrientation)
{
    const auto header = PictureHeader::fromFile(path);
    if (!header)
        return {0, 0};
    return applyOrientation ? header->uprightSize() : header->size;
}

int KXImageUtils::colorDepthAtPath(const QString& path)
{
    const auto header = PictureHeader::fromFile(path);
    return header ? header->depth : 0;
}

ColorProfile::Ref KXImageUtils::colorProfileAtPath(const QString& path)
{
    const auto header = PictureHeader::fromFile(path);
    if (!header || header->format == "raw" || header->format == "dng")
        return {};
    const auto own = ColorProfile::exactlyFromICC(header->metadata.icc);
    return own ? own : header->metadata.profileWithoutICC();
}

QVariantMap KXImageUtils::imagePropertiesAtPath(const QString& path)
{
    const auto header = PictureHeader::fromFile(path);
    return header ? propertiesOf(*header) : QVariantMap();
}

QVariantMap KXImageUtils::exifDataForImageAtPath(const QString& path)
{
    return imagePropertiesAtPath(path)["{Exif}"].toMap();
}

QVariantMap KXImageUtils::metadataWithPath(const QString& path, const QVariantMap& properties)
{
    return propertiesWithSource(
        PictureHeader::fromFile(path).value_or(PictureHeader()), properties);
}

KXImage::Ref KXImageUtils::thumbnailJPEGFromImageAtPath(const QString& path, int size)
{
    return thumbnailOfFile(path, size);
}

KXImage::Ref KXImageUtils::thumbCGImageWithPath(const QString& path, int maxSide)
{
    return thumbnailOfFile(path, maxSide);
}

KXImage::Ref KXImageUtils::cgImageFromCGImage(
    const KXImage::Ref& image, QSizeF size, int colorSpace, int depth)
{
    const auto scaled = resizeImage(image, size);
    return scaled ? scaled->converted(colorSpace, depth) : nullptr;
}

KXImage::Ref KXImageUtils::resizeImage(const KXImage::Ref& image, QSizeF toNewSize)
{
    return image ? image->resize(toNewSize) : nullptr;
}
