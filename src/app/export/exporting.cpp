#include "export/exporting.h"

#include "document/BuildFeatures.h"
#include "document/KXDocument.h"
#include "document/KXExportService.h"
#include "export/KXExportHelper.h"
#include "export/newFiles.h"
#include "export/printing.h"
#include "rendering/Renderer.h"
#include "reporting/KXStatistics.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"
#include "sheets/KXProgress.h"
#include "sliders/numberField.h"
#include "tables/commands.h"
#include "time/threads.h"

using Document = std::shared_ptr<KXDocument>;
using Image = std::shared_ptr<KXImage>;

static QWidget* windowOf(const Document& document) { return document->appState()->currentWindow; }

static void tellFailure(const Document& document, const char* title, const Result<>& result)
{
    if (result.error().text != renderWasCancelled) // whoever cancelled knows it
        KXDialogs::shared().alert(
            {localized(title), result.error().text}, windowOf(document), [](KXAlertAnswer) {});
}

// ---- a file

namespace {

struct Export {
    Document document;
    QString path;
    KXExportSheetInfo file;
    std::function<void(bool isThere)> answer;
    std::stop_source stop{};
    std::shared_ptr<void> sheet{};

    // The window is free at once, even where a format can't stop halfway through its file.
    void cancel()
    {
        stop.request_stop();
        sheet = nullptr;
    }
};

}

static void finish(Export& target, const Result<>& saved)
{
    target.sheet = nullptr;
    if (!saved && !target.stop.stop_requested())
        tellFailure(target.document, "Image cannot be saved", saved);
    target.answer(saved.has_value());
}

static void write(const std::shared_ptr<Export>& target, const Result<Image>& image)
{
    if (!image)
        return finish(*target, image.error());
    const QUrl photograph
        = target->document->cachedUrlForPath(target->document->originalImagePath());
    performBackgroundBlock(
        [=] {
            const KXExportSheetInfo& file = target->file;
            return KXExportHelper::saveImage(*image, target->path, file.uti, file.properties,
                photograph.toLocalFile(), target->stop.get_token());
        },
        [=](const Result<>& saved) { finish(*target, saved); });
}

void exportToFile(const Document& document, const QString& path, const KXExportSheetInfo& file,
    std::function<void(bool isThere)> answer)
{
    const std::shared_ptr<Export> target(new Export{document, path, file, std::move(answer)});
    target->sheet = KXProgress::progressHold(
        windowOf(document), "Processing...", [running = std::weak_ptr(target)] {
            if (const auto cancelled = running.lock())
                cancelled->cancel();
        });
    document->imageProcessor()->finishDrawing();
    const auto copy = document->imageProcessor()->makeCopy();
    // Above all others: below an opaque one it would be in vain.
    copy->createSharpenLayerWithLevel(file.sharpenLevel, int(copy->layers().size()));
    document->exportService().generateImageForExport({.newSize = file.size,
                                                         .colorSpace = file.colorspace,
                                                         .profile = file.profile,
                                                         .depth = file.depth,
                                                         .sharpenLevel = file.sharpenLevel,
                                                         .processor = copy,
                                                         .silent = true,
                                                         .stop = target->stop.get_token()},
        [=](const Result<Image>& image) { write(target, image); });
}

static void exportTo(const Document& document, const QUrl& url, const KXExportSheetInfo& file)
{
    rememberFolderOfNewFile(url);
    exportToFile(document, url.toLocalFile(), file, [=](bool isThere) {
        if (!isThere)
            return;
        KXStatistics::exportedToImage();
        document->tellNews(localized("Exported “%1”").arg(url.fileName()));
    });
}

void exportToImage(const Document& document)
{
    if (!document->documentLoaded())
        return;
    KXEditImageScreenAction::exportToImage().fire();
    endTyping(windowOf(document));
    const KXExportSheetInfo info{.name = document->nameOfWork(),
        .originals = document->sourcePaths(),
        .properties = document->imageProperties(),
        .size = document->imageProcessor()->uprightImageSize()};
    KXExportHelper::showSingleExportSheetWithInfo(info, folderForNewFiles(*document),
        windowOf(document),
        [=](const QUrl& url, const KXExportSheetInfo& file) { exportTo(document, url, file); });
}

// ---- paper

static void print(const Document& document, const Result<Image>& image)
{
    if (!image)
        return tellFailure(document, "Print error", image.error());
    const QString name = document->nameOfWork();
    showPrintPanel((*image)->CGImage(), name, windowOf(document),
        [=] { document->tellNews(localized("Printed “%1”").arg(name)); });
}

void printDocument(const Document& document)
{
    document->applyChangesBeforeAction([=](bool isInHandMode) {
        if (!isInHandMode || !document->documentLoaded())
            return;
        document->exportService().generateImageForExport(
            {.newSize = document->imageProcessor()->uprightImageSize(),
                .colorSpace = 1,
                .depth = 8},
            [=](const Result<Image>& image) { print(document, image); });
    });
}

// ---- the commands

static void exportByCommand(KXDocument& document, const QVariant&)
{
    exportToImage(document.shared_from_this());
}

static bool canExport(KXDocument& document, const QVariant&)
{
    return BuildFeatures::shared().files && document.documentLoaded();
}

static const bool registered = registerCommands({
    {COMMAND(KXUIIdShare), .title = "Export and Share", .reaction = exportByCommand,
        .isPossible = canExport},
    {COMMAND(KXUIIdExportToImage), .title = "Export to Image...", .keys = {controlShift('e')},
        .reaction = exportByCommand, .isPossible = canExport},
});
