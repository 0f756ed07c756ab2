// How long a photographer waits for a file of 24 megapixels, and what of it is rendering and
// what encoding. Needs a display.

#include "defaults/KXUserDefaults.h"
#include "dialogs/KXDialogs.h"
#include "document/KXExportService.h"
#include "export/KXExportHelper.h"
#include "export/exporting.h"
#include "files/urls.h"
#include "merging/KXHDRSettings.h"
#include "opening/KXLyrDocumentController.h"
#include "plugins/runPlugin.h"
#include "scenes.h"
#include "sharing/KXShareManager.h"
#include "sharing/KXVelShareModel.h"
#include "sheets/KXProgress.h"
#include "theme/theme.h"
#include "time/KXDelayedCall.h"
#include "window/KXWindowController.h"

#include <QApplication>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

#include <sys/resource.h>

struct ExportedFormat {
    const char *name, *type, *extension;
    int depth = 8, tiffCompression = 1;
};

static const ExportedFormat formats[] = {
    {"JPEG", "public.jpeg", "jpg"},
    {"PNG", "public.png", "png"},
    {"TIFF, not compressed", "public.tiff", "tiff", 16, 1},
    {"TIFF, LZW", "public.tiff", "tiff", 16, 5},
    {"TIFF, ZIP", "public.tiff", "tiff", 16, 8},
    {"JPEG 2000", "public.jpeg-2000", "jp2", 16},
    {"PDF", "com.adobe.pdf", "pdf"},
    {"Photoshop", "com.adobe.photoshop-image", "psd"},
};

namespace {

// Chooses the file at once.
class QuickDialogs : public KXDialogs {
public:
    explicit QuickDialogs(const QString& file)
        : m_file(file)
    {
    }
    void alert(const KXAlert& alert, QWidget*, std::function<void(KXAlertAnswer)>) override
    {
        qFatal("%s", qPrintable(alert.informativeText));
    }
    void filePanel(
        std::shared_ptr<KXFilePanel> panel, QWidget*, std::function<void(bool)> completion) override
    {
        panel->URLs = {QUrl::fromLocalFile(m_file)};
        callLater(0, [=] { completion(true); });
    }
    std::shared_ptr<void> colorPanel(QColor, QWidget*, std::function<void(QColor)>) override
    {
        return {};
    }
    void beep() override { }

private:
    const QString m_file;
};

}

static void waitUntil(auto isDone)
{
    while (!isDone())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

static std::shared_ptr<KXDocument> openedDocument()
{
    static KXLyrDocumentController controller;
    static const auto document = [] {
        const auto opened = controller.openUntitledDocumentAndDisplay();
        controller.doOpenDocumentWithURLs(
            URLsArray({jpegPicture()}), KXHDRSettings::defaultSettings());
        waitUntil([&] { return opened->documentLoaded(); });
        waitUntil([&] { return !opened->imageProcessor()->isProcessing(); });
        return opened;
    }();
    return document;
}

static KXImage::Ref render(KXDocument& document, int depth, QSizeF size)
{
    KXImage::Ref rendered;
    document.exportService().generateImageForExport(
        {.newSize = size, .colorSpace = 1, .depth = depth},
        [&](const auto& image) { rendered = *image; });
    waitUntil([&] { return bool(rendered); });
    return rendered;
}

static KXImage::Ref render(KXDocument& document, int depth)
{
    return render(document, depth, document.imageProcessor()->uprightImageSize());
}

// The cache keeps only the latest picture, so rendering a small one drops the large one.
static void forgetRender(KXDocument& document, benchmark::State& state)
{
    state.PauseTiming();
    render(document, 16, {60, 40});
    state.ResumeTiming();
}

static void renderPicture(benchmark::State& state, int depth)
{
    const auto document = openedDocument();
    for (auto _ : state) {
        forgetRender(*document, state);
        render(*document, depth);
    }
}

static void encode(benchmark::State& state, const ExportedFormat& format)
{
    const auto document = openedDocument();
    const KXImage::Ref image = render(*document, format.depth);
    const QTemporaryDir folder;
    QVariantMap properties
        = KXExportHelper::mutableImagePropertiesForProperties(document->imageProperties());
    properties["Depth"] = format.depth;
    properties["{TIFF}"] = QVariantMap{{"Compression", format.tiffCompression}};
    for (auto _ : state)
        if (!KXExportHelper::saveImage(
                image, folder.filePath("picture"), format.type, properties, jpegPicture(), {}))
            state.SkipWithError("can't be written");
}

// From the choice of the file until the window is free again.
static void exportPicture(benchmark::State& state, const ExportedFormat& format)
{
    const auto document = openedDocument();
    const QTemporaryDir folder;
    const QString file = folder.filePath("picture.") + format.extension;
    KXDialogs::setShared(std::make_unique<QuickDialogs>(file));
    auto& defaults = KXUserDefaults::standardUserDefaults();
    defaults.setObject(format.type, "PreviousExportImageTypeKey");
    defaults.setObject(format.depth == 8 ? "8 bits" : "16 bits", "kPreviousExportDepthKey");
    const char* const compression = format.tiffCompression == 1 ? "None"
        : format.tiffCompression == 5                           ? "LZW"
                                                                : "ZIP";
    defaults.setObject(compression, "kPreviousExportCompressionKey");
    QWidget* window = KXWindowController::sharedWindowController().window();
    for (auto _ : state) {
        forgetRender(*document, state);
        QFile::remove(file);
        exportToImage(document);
        waitUntil([&] { return QFile::exists(file) && !KXProgress::isProgressActive(window); });
    }
    state.counters["MB"] = double(QFileInfo(file).size()) / 1e6;
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    state.counters["peak MB"] = double(usage.ru_maxrss) / 1e3;
}

// From the click until the other program has its file.
static void share(benchmark::State& state, const KXSharingObject& receiver)
{
    const auto document = openedDocument();
    for (auto _ : state) {
        forgetRender(*document, state);
        bool isThere = false;
        KXSharingObject observed = receiver;
        observed.handOver = [&](const QString&, const auto& answer) {
            isThere = true;
            answer({});
        };
        shareWith(document, observed);
        waitUntil([&] { return isThere; });
    }
}

// From the click until the window is free again. The plug-in itself needs no time.
static void runIdlePlugin(benchmark::State& state, const Plugin& plugin)
{
    const auto document = openedDocument();
    QWidget* window = KXWindowController::sharedWindowController().window();
    for (auto _ : state) {
        runPlugin(document, plugin);
        waitUntil([&] { return !KXProgress::isProgressActive(window); });
        state.PauseTiming();
        document->pictureHistory()->undo();
        state.ResumeTiming();
    }
}

static void add(const std::string& name, auto measure, auto what)
{
    benchmark::RegisterBenchmark(name.c_str(), measure, what)
        ->Unit(benchmark::kMillisecond)
        ->UseRealTime()
        ->MeasureProcessCPUTime(); // of all cores
}

int main(int argc, char** argv)
{
    benchmark::Initialize(&argc, argv);
    const QApplication application(argc, argv);
    useDarkTheme();
    add("render/8 bits", renderPicture, 8);
    add("render/16 bits", renderPicture, 16);
    for (const ExportedFormat& format : formats) {
        add(std::string("encode/") + format.name, encode, format);
        add(std::string("export/") + format.name, exportPicture, format);
    }
    add("share/mail", share, KXSharingObject{.imageType = "public.jpeg"});
    add("share/another program", share, KXSharingObject{.imageType = "public.tiff"});
    add("plug-in", runIdlePlugin, Plugin{"", "Idle", "/bin/true"});
    benchmark::RunSpecifiedBenchmarks();
    KXWindowController::endSharedWindowController();
}
