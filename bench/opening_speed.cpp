// How long a photographer waits for 24 megapixels, from "Create" until the finished picture fills
// the window. Needs a display.

#include "PaintedPictures.h"
#include "canvas/KXImageView.h"
#include "dialogs/KXWidgetDialogs.h"
#include "files/urls.h"
#include "merging/KXHDRSettings.h"
#include "opening/KXLyrDocumentController.h"
#include "scenes.h"
#include "theme/theme.h"
#include "window/KXWindowController.h"

#include <QApplication>

#include <benchmark/benchmark.h>

static void open(benchmark::State& state, const QStringList& paths)
{
    KXLyrDocumentController controller;
    for (auto _ : state) {
        state.PauseTiming();
        controller.closeAllDocuments();
        const auto document = controller.openUntitledDocumentAndDisplay();
        waitSeconds(0.5); // until the panels have let go of the picture before
        state.ResumeTiming();
        controller.doOpenDocumentWithURLs(URLsArray(paths), KXHDRSettings::defaultSettings());
        waitUntil([&] { return document->documentLoaded(); });
        auto& canvas = dynamic_cast<KXImageView&>(
            *KXWindowController::sharedWindowController().window()->findChild<QWidget*>(
                "imageView"));
        waitUntil([&] { return canvas.hasPreview(); });
        canvas.repaint();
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
