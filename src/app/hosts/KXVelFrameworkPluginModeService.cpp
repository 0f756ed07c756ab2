#include "hosts/KXVelFrameworkPluginModeService.h"

#include "document/KXDocument.h"
#include "export/exporting.h"
#include "files/KXFileWrapper.h"
#include "hosts/KXSPluginModeManager.h"
#include "picturefiles/KXImageUtils.h"
#include "picturefiles/WrittenFormat.h"
#include "resources/KXSLocalization.h"
#include "resources/application.h"
#include "sheets/KXProgress.h"
#include "tables/commands.h"
#include "time/threads.h"

#include <QFileInfo>

using Document = std::shared_ptr<KXDocument>;

static KXSPluginModeManager& host() { return KXSPluginModeManager::sharedManager(); }

// ---- the file

// Files that aren't there all look the same to QFileInfo.
static bool isAmong(const QStringList& paths, const QString& path)
{
    return std::ranges::any_of(paths, [&](const QString& each) {
        return each == path || (QFileInfo::exists(path) && QFileInfo(each) == QFileInfo(path));
    });
}

static Result<const WrittenFormat*> formatForHost(KXDocument& document)
{
    const QString path = host().savePath();
    if (path.isEmpty())
        return Failure{localized("The program that opened it doesn't say where it belongs.")};
    const auto formatOf = [&](const QString& photograph) {
        return WrittenFormat::ofFile(document.cachedUrlForPath(photograph).toLocalFile());
    };
    if (isAmong(document.sourcePaths(), path)) {
        const WrittenFormat* own = formatOf(path);
        if (own && document.imageProperties()["ColorModel"] != "CMYK") // no format gets inks
            return own;
        return Failure{localized(
            "%1 can't write files like “%2”, and the photograph must not be replaced by another "
            "kind of file. You can export the picture to a new file.")
                           .arg(applicationName(), QFileInfo(path).fileName())};
    }
    if (const WrittenFormat* named = WrittenFormat::forExtension(QFileInfo(path).suffix()))
        return named;
    const WrittenFormat* own = formatOf(document.originalImagePath());
    return own ? own : WrittenFormat::withIdentifier("public.tiff");
}

// At least as many bits as the photograph has, where the format can hold them.
static int depthIn(const WrittenFormat& format, int depth)
{
    const auto enough = std::ranges::lower_bound(format.depths, depth);
    return enough == format.depths.end() ? format.depths.last() : *enough;
}

static KXExportSheetInfo fileFor(KXDocument& document, const WrittenFormat& format)
{
    const QUrl photograph = document.cachedUrlForPath(document.originalImagePath());
    KXExportSheetInfo file{.properties = document.imageProperties(),
        .size = document.imageProcessor()->uprightImageSize(),
        .uti = format.identifier,
        .profile = KXImageUtils::colorProfileAtPath(photograph.toLocalFile())};
    file.depth = depthIn(format, file.properties.value("Depth", 16).toInt());
    file.properties["Depth"] = file.depth;
    file.colorspace = file.depth == 8 ? 1 : 0; // of a camera file: all colors where they find room
    file.properties["Quality"] = 0.95; // it may come and go many times
    return file;
}

// ---- the answer

// The editing state follows the picture, so that both fit. Without it the host still has that.
static void storeEditingState(const Document& document, std::function<void()> done)
{
    if (!host().isValidConditionsForPSSmartObject())
        return done();
    auto sheet = KXProgress::progressHold(document->appState()->currentWindow, "Processing...");
    const auto store = [makeFile = document->fileWrapper(false, false, true)]() -> Result<> {
        const Result<KXFileWrapper> file = makeFile();
        return file ? host().storeSmartPressetData(file->serializedRepresentation())
                    : Result<>(file.error());
    };
    performBackgroundBlock(store, [=](const Result<>& stored) mutable {
        sheet = nullptr;
        if (!stored)
            qWarning().noquote() << "The editing state was not kept:" << stored.error().text;
        done();
    });
}

void KXVelFrameworkPluginModeService::applyPluginWithDocument(const Document& document)
{
    document->applyChangesBeforeAction([=](bool isInHandMode) {
        if (!isInHandMode || !document->documentLoaded())
            return;
        const Result<const WrittenFormat*> format = formatForHost(*document);
        if (!format)
            return KXDialogs::shared().alert(
                {localized("The picture can't be given back"), format.error().text},
                document->appState()->currentWindow, [](KXAlertAnswer) {});
        exportToFile(document, host().savePath(), fileFor(*document, **format), [=](bool isThere) {
            if (isThere)
                storeEditingState(document, [=] {
                    document->resetChanges(); // else a Ctrl+Q in between would ask for them
                    host().applyPluginMode();
                });
        });
    });
}

// ---- the commands

// Both end the program, which would cut off what is on its way to the disk.
static bool isAtWork(KXDocument& document)
{
    return document.documentLoaded()
        && KXProgress::isProgressActive(document.appState()->currentWindow);
}

static void apply(KXDocument& document, const QVariant&)
{
    if (isAtWork(document))
        return;
    KXVelFrameworkPluginModeService::applyPluginWithDocument(document.shared_from_this());
}

static bool canApply(KXDocument& document, const QVariant&) { return document.documentLoaded(); }

static void cancel(KXDocument& document, const QVariant&)
{
    if (isAtWork(document))
        return;
    if (!document.hasChanges())
        return host().cancelEditImage();
    const KXAlert question{
        localized("KXCustKeyPluginAlertMessage"), {}, {localized("Yes"), localized("No")}};
    KXDialogs::shared().alert(
        question, document.appState()->currentWindow, [](KXAlertAnswer answer) {
            if (answer.button == 0)
                host().cancelEditImage();
        });
}

static const bool registered = registerCommands({
    {COMMAND(KXUIIdPluginApply), .title = "Apply", .reaction = apply, .isPossible = canApply},
    {COMMAND(KXUIIdPluginCancel), .title = "Cancel", .reaction = cancel},
});
