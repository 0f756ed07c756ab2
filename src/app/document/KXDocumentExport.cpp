// How a picture leaves the editor.

#include "document/KXDocument.h"
#include "export/KXExportHelper.h"
#include "export/KXExportService.h"
#include "export/printing.h"
#include "files/KXImageUtils.h"
#include "notifications/KXNotification.h"
#include "rendering/Renderer.h"
#include "reporting/KXStatistics.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"
#include "sheets/KXProgress.h"
#include "sliders/numberField.h"
#include "time/threads.h"

KXExportService& KXDocument::exportService()
{
    if (!m_exportService)
        m_exportService = std::make_unique<KXExportService>(*this);
    return *m_exportService;
}

const QVariantMap& KXDocument::imageProperties()
{
    if (!m_imageProperties && !m_originalImagePath.isEmpty()) {
        const QString path = cachedUrlForPath(m_originalImagePath).toLocalFile();
        QVariantMap properties = KXImageUtils::imagePropertiesAtPath(path);
        QVariantMap tiff = properties["{TIFF}"].toMap();
        properties.remove("Orientation"); // what leaves is upright
        tiff.remove("Orientation");
        properties["{TIFF}"] = tiff;
        m_imageProperties = properties;
    }
    static const QVariantMap none;
    return m_imageProperties ? *m_imageProperties : none;
}

void KXDocument::tellNews(const QString& text)
{
    postNotificationName(KXDocumentNotification::hasNews, this, {{"text", text}});
}

// ---- a file

void KXDocument::exportToImage()
{
    if (!canExportToImage())
        return;
    KXEditImageScreenAction::exportToImage().fire();
    endTyping(appState()->currentWindow);
    const KXExportSheetInfo info{.name = nameOfWork(),
        .originals = sourcePaths(),
        .properties = imageProperties(),
        .size = m_imageProcessor->uprightImageSize()};
    KXExportHelper::showSingleExportSheetWithInfo(info, folderForNewFiles(),
        appState()->currentWindow, m_guard([this](const QUrl& url, const KXExportSheetInfo& file) {
            exportToURL(url, file);
        }));
}

struct KXDocument::Export {
    QUrl url;
    KXExportSheetInfo file;
    std::stop_source stop{};
    std::shared_ptr<void> sheet{};

    // The window is free at once, even where a format can't stop halfway through its file.
    void cancel()
    {
        stop.request_stop();
        sheet = nullptr;
    }
};

void KXDocument::exportToURL(const QUrl& url, const KXExportSheetInfo& file)
{
    setLastSavedFileDirectoryURL(url.adjusted(QUrl::RemoveFilename));
    const ExportRef target(new Export{url, file});
    target->sheet = KXProgress::progressHold(
        appState()->currentWindow, "Processing...", [running = std::weak_ptr(target)] {
            if (const ExportRef cancelled = running.lock())
                cancelled->cancel();
        });
    m_imageProcessor->finishDrawing();
    m_imageProcessor->obtainSyncronizedCopyForExport(m_guard([=, this](const Processor& copy) {
        // Above all others: below an opaque one it would be in vain.
        copy->createSharpenLayerWithLevel(file.sharpenLevel, int(copy->layers().size()));
        exportService().generateImageForExport({.newSize = file.size,
                                                   .colorSpace = file.colorspace,
                                                   .depth = file.depth,
                                                   .sharpenLevel = file.sharpenLevel,
                                                   .processor = copy,
                                                   .silent = true,
                                                   .stop = target->stop.get_token()},
            m_guard([=, this](const auto& image) { writeExport(target, image); }));
    }));
}

void KXDocument::writeExport(const ExportRef& target, const Result<std::shared_ptr<KXImage>>& image)
{
    if (!image)
        return finishExport(target, image.error());
    performBackgroundBlock(
        [=, source = cachedUrlForPath(m_originalImagePath).toLocalFile()] {
            const KXExportSheetInfo& file = target->file;
            return KXExportHelper::saveImage(*image, target->url.toLocalFile(), file.uti,
                file.properties, source, target->stop.get_token());
        },
        m_guard([=, this](const Result<>& saved) { finishExport(target, saved); }));
}

void KXDocument::finishExport(const ExportRef& target, const Result<>& saved)
{
    target->sheet = nullptr;
    if (saved) {
        KXStatistics::exportedToImage();
        return tellNews(localized("Exported “%1”").arg(target->url.fileName()));
    }
    if (target->stop.stop_requested() || saved.error().text == renderWasCancelled)
        return; // whoever cancelled knows it
    KXDialogs::shared().alert({localized("Image cannot be saved"), saved.error().text},
        appState()->currentWindow, [](KXAlertAnswer) {});
}

// ---- paper

void KXDocument::printDocument()
{
    applyChangesBeforeAction([this](bool isInHandMode) {
        if (!isInHandMode || !m_documentLoaded)
            return;
        const auto print = [this](const Result<std::shared_ptr<KXImage>>& image) {
            QWidget* window = appState()->currentWindow;
            if (image)
                showPrintPanel((*image)->CGImage(), nameOfWork(), window,
                    m_guard([this] { tellNews(localized("Printed “%1”").arg(nameOfWork())); }));
            else if (image.error().text != renderWasCancelled)
                KXDialogs::shared().alert(
                    {localized("Print error"), image.error().text}, window, [](KXAlertAnswer) {});
        };
        exportService().generateImageForExport(
            {.newSize = m_imageProcessor->uprightImageSize(), .colorSpace = 1, .depth = 8},
            m_guard(print));
    });
}
