#include "export/KXExportHelper.h"

#include "dialogs/KXDialogs.h"
#include "document/RWCommon.h"
#include "export/KXExportOptionsView.h"
#include "export/allowedSide.h"
#include "files/replacing.h"
#include "picturefiles/KXImageUtils.h"
#include "picturefiles/WrittenFormat.h"
#include "rendering/Renderer.h"
#include "resources/KXSLocalization.h"

#include <QProcess>

// ---- sizes

// A size of exactly 1333 may come out as 1332.9999.
static int wholePixels(double side) { return std::max(1, int(side + 1e-6)); }

QSize KXExportHelper::imageSizeFromOriginalSize(
    QSizeF size, QSizeF constrainedToSize, int resizeType, bool doNotEnlarge)
{
    if (resizeType < 1 || resizeType > 3 || size.isEmpty())
        return {wholePixels(size.width()), wholePixels(size.height())};

    const double side = allowedSide(constrainedToSize.height());
    const double other = allowedSide(constrainedToSize.width());
    const double longest = resizeType == 1 ? side
        : resizeType == 2                  ? largestSide
                                           : std::max(side, other);
    const double shortest = resizeType == 3 ? std::min(side, other) : side;

    const auto [shorter, longer] = std::minmax({size.width(), size.height()});
    double scale = std::min(shortest / shorter, longest / longer);
    if (doNotEnlarge)
        scale = std::min(scale, 1.0);
    return {wholePixels(size.width() * scale), wholePixels(size.height() * scale)};
}

// ---- what a file is made with

int KXExportHelper::colorSpaceForOptionsViewIndex(int index)
{
    return index >= 0 && index <= 2 ? index + 1 : 0;
}

QVariantMap KXExportHelper::mutableImagePropertiesForProperties(const QVariantMap& properties)
{
    QVariantMap prepared = properties;
    prepared["{TIFF}"] = properties["{TIFF}"].toMap();
    prepared["Quality"] = 0.85;
    return prepared;
}

// ---- writing

// Where the metadata is copied by a program that knows more of it.
static bool needsHelper(
    const WrittenFormat& format, const QVariantMap& properties, const QString& source)
{
    const bool isBareCameraFile
        = source.endsWith(".raf", Qt::CaseInsensitive) && properties["{Exif}"].toMap().isEmpty();
    return !source.isEmpty() && (format.isFinishedByHelper || (isBareCameraFile && !format.isPage));
}

static Result<> copyMetadata(const QString& source, const QString& path)
{
    if (QProcess::execute(RWCommon::tiffHelperLaunchPath(), {"-cm", source, path}) == 0)
        return reachDisk(path);
    return Failure{localized("The metadata of the photograph could not be copied.")};
}

Result<> KXExportHelper::saveImage(const KXImage::Ref& image, const QString& path,
    const QString& uti, const QVariantMap& properties, const QString& originalImagePath,
    std::stop_token stop)
{
    if (QFileInfo(path).isDir())
        return Failure{localized("A folder has this name already.")};
    return replaceItem(path, [&](const QString& item) -> Result<> {
        const QVariantMap metadata = KXImageUtils::metadataWithPath(originalImagePath, properties);
        const QString problem = KXImageUtils::writeImage(image, item, uti, properties, metadata);
        if (!problem.isEmpty())
            return Failure{problem};
        if (needsHelper(*WrittenFormat::withIdentifier(uti), properties, originalImagePath))
            if (const Result<> copied = copyMetadata(originalImagePath, item); !copied)
                return copied;
        return stop.stop_requested() ? Failure{renderWasCancelled} : Result<>();
    });
}

// ---- asking

static void showExportSheet(const std::shared_ptr<KXFilePanel>& panel,
    const KXExportSheetInfo& info, const QUrl& directory, QWidget* window,
    KXExportHelper::Chosen completion)
{
    const auto options = std::make_shared<KXExportOptionsView>(
        info.properties, info.uti, info.depth, info.size.toSize());
    panel->title = localized("Export");
    panel->directory = directory.toLocalFile();
    panel->originals = info.originals;
    options->addViewToSavePanel(panel);
    KXDialogs::shared().filePanel(panel, window, [=](bool isChosen) {
        if (!isChosen)
            return;
        options->saveButtonPushed();
        completion(panel->URLs.front(), options->sheetInfo());
    });
}

void KXExportHelper::showSingleExportSheetWithInfo(
    const KXExportSheetInfo& info, const QUrl& directory, QWidget* window, Chosen completion)
{
    const auto panel = std::make_shared<KXFilePanel>();
    panel->saves = true;
    panel->nameFieldString = info.name.isEmpty() ? localized("Untitled") : info.name;
    showExportSheet(panel, info, directory, window, std::move(completion));
}

void KXExportHelper::showMultiExportSheetWithInfo(
    const KXExportSheetInfo& info, const QUrl& directory, QWidget* window, Chosen completion)
{
    const auto panel = std::make_shared<KXFilePanel>();
    panel->saves = true;
    panel->canChooseFiles = false;
    panel->canChooseDirectories = true;
    showExportSheet(panel, info, directory, window, std::move(completion));
}
