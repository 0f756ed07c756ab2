#pragma once

#include "basics/Result.h"
#include "export/KXExportSheetInfo.h"
#include "pictures/KXImage.h"

#include <QUrl>

#include <stop_token>

// The way of a picture into a file: how large it gets, what is asked, how it is written.
class KXExportHelper {
public:
    // Resize type 1 brings the longer side to the height of the constraint, 2 the shorter one, 3
    // both sides into it, whichever way it lies. Any other leaves the size as it is.
    static QSize imageSizeFromOriginalSize(
        QSizeF size, QSizeF constrainedToSize, int resizeType, bool doNotEnlarge);

    static int colorSpaceForOptionsViewIndex(int index); // as in ColorProfile::withCode
    static QVariantMap mutableImagePropertiesForProperties(const QVariantMap& properties);

    // Replaces the file when the new one is whole, and leaves it alone after a failure. The
    // metadata comes from the photograph. (any thread)
    static Result<> saveImage(const KXImage::Ref& image, const QString& path, const QString& uti,
        const QVariantMap& properties, const QString& originalImagePath, std::stop_token stop = {});

    // Ask for a file, or for a folder for several pictures, and for everything that is to be
    // chosen. They answer only when the user goes on.
    using Chosen = std::function<void(const QUrl& url, const KXExportSheetInfo& info)>;
    static void showSingleExportSheetWithInfo(
        const KXExportSheetInfo& info, const QUrl& directory, QWidget* window, Chosen completion);
    static void showMultiExportSheetWithInfo(
        const KXExportSheetInfo& info, const QUrl& directory, QWidget* window, Chosen completion);
};
