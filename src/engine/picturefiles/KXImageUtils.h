#pragma once

#include "pictures/KXImage.h"

#include <QUrl>
#include <QVariantMap>

// Picture files without a document. Everything may be called from any thread.
class KXImageUtils {
public:
    static bool canOpenImageAtURL(const QUrl& url); // its header can be read
    static QSizeF sizeForImageWithPath(const QString& path); // upright; zero: unreadable
    static QSizeF sizeForImageSource(const QString& path, bool applyOrientation);
    static int colorDepthAtPath(const QString& path); // bits of each channel
    // Exactly; null for a camera file, which has none, and when it can't be read.
    static ColorProfile::Ref colorProfileAtPath(const QString& path);

    // Names as in picturefiles/properties.h; empty when the file can't be read.
    static QVariantMap imagePropertiesAtPath(const QString& path);
    static QVariantMap exifDataForImageAtPath(const QString& path);
    // For a new file made of this one: upright, without the old preview.
    static QVariantMap metadataWithPath(const QString& path, const QVariantMap& properties = {});

    // Upright, in sRGB, the longer side at most this. Null on failure.
    static KXImage::Ref thumbnailJPEGFromImageAtPath(const QString& path, int size);
    static KXImage::Ref thumbCGImageWithPath(const QString& path, int maxSide);

    // Copies. Color space and depth as in KXImage.
    static KXImage::Ref cgImageFromCGImage(
        const KXImage::Ref& image, QSizeF size, int colorSpace, int depth);
    static KXImage::Ref resizeImage(const KXImage::Ref& image, QSizeF toNewSize);

    // The camera profile inside a DNG file as a file of its own. Never overwrites.
    static bool extractDcpFromDng(const QString& path, const QString& andSaveAtPath);

    // Writes every WrittenFormat. Of the properties count "Quality" 0 to 1, "Depth", "DPIWidth",
    // "DPIHeight" and in "{TIFF}" "Compression", "XResolution", "YResolution", "ResolutionUnit";
    // the metadata comes from metadataWithPath. Answers why it failed, and then leaves an earlier
    // file as it was; empty when done.
    static QString writeImage(const KXImage::Ref& image, const QString& path,
        const QString& typeIdentifier, const QVariantMap& properties, const QVariantMap& metadata);
};
