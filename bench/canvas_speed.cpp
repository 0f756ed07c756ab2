// How many pictures a photographer sees in a second while a slider moves: 24 megapixels, the
// filters of the default workspace, a canvas of 1600 x 1000. Needs a display.

#include "PaintedPictures.h"
#include "dialogs/KXWidgetDialogs.h"
#include "files/urls.h"
#include "layers/KXImageEffect.h"
#include "merging/KXHDRSettings.h"
#include "opening/KXLyrDocumentController.h"
#include "scenes.h"
#include "theme/theme.h"
#include "window/KXWindowController.h"

#include <QApplication>

#include <benchmark/benchmark.h>

static std::shared_ptr<KXEffectParameter> parameter(
    KXImageProcessor& processor, const char* filter, const char* name)
{
    for (const auto& layer : processor.activeLayer()->subLayers())
        if (layer->identifier() == QString(filter) + "AdjustmentLayer")
            for (const auto& effect : layer->effects())
                if (const auto found = effect->parameterWithIdentifier(name)) {
                    layer->setEnabled(true);
                    return found;
                }
    qFatal("no parameter %s", name);
}

struct Slider {
    const char *filter, *parameter;
    double zoom; // percent; 0 fits
};

static void moveSlider(benchmark::State& state, const Slider& slider)
{
    KXLyrDocumentController controller;
    const auto document = controller.openUntitledDocumentAndDisplay();
    QWidget& window = *KXWindowController::sharedWindowController().window();
    controller.doOpenDocumentWithURLs(URLsArray({jpegPicture()}), KXHDRSettings::defaultSettings());
    waitUntil([&] { return document->documentLoaded(); });
    QWidget& canvas = *window.findChild<QWidget*>("imageView");
    window.resize(window.size() + QSize(1600, 1000) - canvas.size());
    waitUntil([&] { return canvas.size() == QSize(1600, 1000); });
    if (slider.zoom > 0)
        document->appState()->zoomWithPercent(slider.zoom);
    waitSeconds(2);

    const auto value = parameter(*document->imageProcessor(), slider.filter, slider.parameter);
    PaintedPictures pictures(*document, canvas);
    KXDelayedCall mouse;
    int step = 0;
    const std::function<void()> move = [&] {
        value->setValue(10 + ++step % 40);
        mouse.start(0.008, move);
    };
    move();
    for (auto _ : state) {
        const int before = pictures.count;
        waitUntil([&] { return pictures.count > before; });
    }
    mouse.cancel();
    state.counters["pictures"] = benchmark::Counter(pictures.count, benchmark::Counter::kIsRate);
    controller.closeAllDocuments();
}

int main(int argc, char** argv)
{
    benchmark::Initialize(&argc, argv);
    const QApplication application(argc, argv);
    KXDialogs::setShared(std::make_unique<KXWidgetDialogs>());
    useDarkTheme();
    const std::pair<const char*, Slider> sliders[] = {
        {"exposure", {"HDRBasic", "Exposure", 0}},
        {"structure", {"Structure", "Structure", 0}},
        {"vignette", {"Vignette", "Amount", 0}},
        {"exposure at 100 %", {"HDRBasic", "Exposure", 100}},
        {"denoise at 100 %", {"Denoise", "Luminance", 100}},
        {"exposure at 400 %", {"HDRBasic", "Exposure", 400}},
    };
    for (const auto& [name, slider] : sliders)
        benchmark::RegisterBenchmark(name, [=](auto& state) { moveSlider(state, slider); })
            ->Unit(benchmark::kMillisecond)
            ->UseRealTime()
            ->Iterations(60);
    benchmark::RunSpecifiedBenchmarks();
    KXWindowController::endSharedWindowController();
}
