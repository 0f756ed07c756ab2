// How long a photographer waits for 24 megapixels, from "Create" until the picture fills the
// window. Needs a display.

#include "dialogs/KXWidgetDialogs.h"
#include "files/urls.h"
#include "merging/KXHDRSettings.h"
#include "opening/KXLyrDocumentController.h"
#include "scenes.h"
#include "theme/theme.h"
#include "window/KXWindowController.h"

#include <QApplication>

#include <benchmark/benchmark.h>

static void waitUntil(auto isDone)
{
    while (!isDone())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

static void open(benchmark::State& state, const QStringList& paths)
{
    KXLyrDocumentController controller;
    for (auto _ : state) {
        state.PauseTiming();
        controller.closeAllDocuments();
        const auto document = controller.openUntitledDocumentAndDisplay();
        state.ResumeTiming();
        controller.doOpenDocumentWithURLs(URLsArray(paths), KXHDRSettings::defaultSettings());
        waitUntil([&] { return document->documentLoaded(); });
        waitUntil([&] { return !document->imageProcessor()->isProcessing(); });
    }
    controller.closeAllDocuments();
}

static void openPhotograph(benchmark::State& state) { open(state, {jpegPicture()}); }
static void openCameraFile(benchmark::State& state) { open(state, {cameraPicture()}); }
static void mergeThree(benchmark::State& state) { open(state, bracketPictures(3, false)); }
static void mergeThreeFromTheHand(benchmark::State& state)
{
    open(state, bracketPictures(3, true));
}

BENCHMARK(openPhotograph)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(openCameraFile)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(mergeThree)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(mergeThreeFromTheHand)->Unit(benchmark::kMillisecond)->UseRealTime();

int main(int argc, char** argv)
{
    benchmark::Initialize(&argc, argv);
    const QApplication application(argc, argv);
    KXDialogs::setShared(std::make_unique<KXWidgetDialogs>());
    useDarkTheme();
    benchmark::RunSpecifiedBenchmarks();
    KXWindowController::endSharedWindowController();
}
