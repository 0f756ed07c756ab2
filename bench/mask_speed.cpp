// How many pictures a photographer sees in a second while a mask or light is painted, a gradient is
// drawn or the picture is repaired, and how long noise reduction takes: 24 megapixels, two adjusted
// layers, a canvas of 1600 x 1000. Needs a display.

#include "CanvasEditor.h"
#include "layers/KXMask.h"
#include "looks/KXWorkspaceService.h"
#include "tools/denoise/KXDenoiseSettings.h"
#include "tools/dodgeburn/KXDodgeBurnSettings.h"
#include "tools/erase/KXEraseSettings.h"
#include "tools/masks/KXBrushSettings.h"

struct Work {
    KXMode tool;
    double brushRadius = 50; // points
    double zoom = 0; // percent; 0 fits
    bool showsMask = false;
};

static void takeFilterForLight(const Editor& editor, double brushRadius)
{
    const auto& filters = editor.document->imageProcessor()->activeLayer()->subLayers();
    const auto filter
        = std::ranges::find(filters, "DodgeBurnAdjustmentLayer", &KXLayer::identifier);
    const auto settings = std::make_shared<KXDodgeBurnSettings>();
    settings->layer = (*filter)->subLayers().front();
    settings->setBrushRadius(brushRadius);
    editor.document->appState()->currentModeFilterSettings = settings;
}

static void prepare(const Editor& editor, const Work& work)
{
    KXImageProcessor& processor = *editor.document->imageProcessor();
    const auto window = editor.document->appState();
    for (const double exposure : {10, -20}) {
        processor.setActiveLayer(processor.createLayer());
        KXWorkspaceService::resetToDefaultWorkspace(*processor.activeLayer());
        parameter(processor.activeLayer(), "HDRBasic", "Exposure")->setValue(exposure);
        parameter(processor.activeLayer(), "Structure", "Structure")->setValue(exposure);
    }
    window->settings<KXBrushSettings>()->setBrushRadius(work.brushRadius);
    window->settings<KXBrushSettings>()->setShowMask(work.showsMask);
    if (work.tool == KXModeDodgeBurn)
        takeFilterForLight(editor, work.brushRadius);
    window->transitStartWithRelease(work.tool);
    waitUntil([&] { return window->isCurrentMode({work.tool}); });
    waitSeconds(3);
}

static void draw(benchmark::State& state, const Work& work)
{
    const Editor editor(work.zoom);
    prepare(editor, work);
    if (const auto layer = editor.document->imageProcessor()->editedLayer())
        layer->createMaskAndFillWith(0, false);
    waitSeconds(2);
    PatchedPictures patches(editor.canvas);
    PaintedPictures renders(*editor.document, editor.canvas);
    const bool isBrush = work.tool == KXModeBrush || work.tool == KXModeDodgeBurn;
    int& count = isBrush ? patches.count : renders.count;
    const Drawing drawing(editor.canvas);
    for (auto _ : state) {
        const int before = count;
        waitUntil([&] { return count > before; });
    }
    state.counters["pictures"] = benchmark::Counter(count, benchmark::Counter::kIsRate);
}

// All that the layer did vanishes with the first touch of the brush.
static void beginNewMask(benchmark::State& state)
{
    const Editor editor;
    prepare(editor, {KXModeBrush, 200});
    PatchedPictures patches(editor.canvas);
    for (auto _ : state) {
        state.PauseTiming();
        editor.document->imageProcessor()->editedLayer()->applyMask(nullptr);
        waitSeconds(1);
        const int before = patches.count;
        state.ResumeTiming();
        const Drawing drawing(editor.canvas);
        waitUntil([&] { return patches.count > before; });
    }
}

// ---- clone and stamp, erase

static void repair(benchmark::State& state, const Work& work)
{
    const Editor editor(work.zoom);
    prepare(editor, work);
    { // the source
        const Drawing click(editor.canvas);
    }
    PatchedPictures patches(editor.canvas);
    const Drawing drawing(editor.canvas);
    for (auto _ : state) {
        const int before = patches.count;
        waitUntil([&] { return patches.count > before; });
    }
    state.counters["pictures"] = benchmark::Counter(patches.count, benchmark::Counter::kIsRate);
}

static void enterTool(benchmark::State& state, KXMode tool)
{
    const Editor editor;
    const auto window = editor.document->appState();
    prepare(editor, {KXModeHand});
    for (auto _ : state) {
        window->transitStartWithRelease(tool);
        waitUntil([&] { return window->isCurrentMode({tool}); });
        editor.canvas.repaint();
        state.PauseTiming();
        window->onSubbarApplyOrCancel(false);
        waitUntil([&] { return window->isCurrentMode({KXModeHand}); });
        waitSeconds(2);
        state.ResumeTiming();
    }
}

// A thing 600 pixels wide.
static void eraseThing(benchmark::State& state)
{
    const Editor editor;
    prepare(editor, {KXModeErase});
    const auto window = editor.document->appState();
    const auto marks = window->workingProcessor()->editedLayer()->mask();
    const QSizeF size = window->workingProcessor()->canvasSize();
    for (auto _ : state) {
        state.PauseTiming();
        marks->beginStrokeUpdatePreview(false);
        marks->updateAtRelativePoint({0.5, 0.5}, 300 / size.height(), 100, 0);
        waitSeconds(2);
        state.ResumeTiming();
        window->settings<KXEraseSettings>()->erase();
        waitUntil([&] { return !marks->hasPixels(); });
    }
}

// ---- noise reduction

static void changeStrength(benchmark::State& state)
{
    const Editor editor;
    prepare(editor, {KXModeDenoise});
    auto& settings = *editor.document->appState()->settings<KXDenoiseSettings>();
    PatchedPictures pictures(editor.canvas, true);
    size_t strength = 0;
    for (auto _ : state) {
        const int before = pictures.count;
        settings.applyStrengthPreset(settings.presets[++strength % settings.presets.size()]);
        waitUntil([&] { return pictures.count > before; });
        state.PauseTiming();
        waitSeconds(0.5);
        state.ResumeTiming();
    }
}

static void keepCleaned(benchmark::State& state)
{
    const Editor editor;
    const auto window = editor.document->appState();
    prepare(editor, {KXModeHand});
    for (auto _ : state) {
        state.PauseTiming();
        window->transitStartWithRelease(KXModeDenoise);
        waitUntil([&] { return window->isCurrentMode({KXModeDenoise}); });
        waitSeconds(1);
        state.ResumeTiming();
        window->onSubbarApplyOrCancel(true);
        waitUntil([&] { return window->isCurrentMode({KXModeHand}); });
    }
}

static void registerAll()
{
    const std::pair<const char*, Work> works[] = {
        {"brush", {KXModeBrush}},
        {"largest brush", {KXModeBrush, 200}},
        {"largest brush, red mask", {.tool = KXModeBrush, .brushRadius = 200, .showsMask = true}},
        {"largest brush at 100 %", {KXModeBrush, 200, 100}},
        {"light", {KXModeDodgeBurn}},
        {"light, largest brush", {KXModeDodgeBurn, 200}},
        {"light, largest brush at 100 %", {KXModeDodgeBurn, 200, 100}},
        {"linear gradient", {KXModeGradient}},
        {"linear gradient, red mask", {.tool = KXModeGradient, .showsMask = true}},
        {"radial gradient", {KXModeRadial}},
    };
    for (const auto& [name, work] : works)
        measurePictures(name, [=](auto& state) { draw(state, work); });
    const std::pair<const char*, Work> repairs[] = {
        {"clone", {KXModeClone}},
        {"clone at 100 %", {.tool = KXModeClone, .zoom = 100}},
        {"marks to erase", {KXModeErase}},
        {"marks to erase at 100 %", {.tool = KXModeErase, .zoom = 100}},
    };
    for (const auto& [name, work] : repairs)
        measurePictures(name, [=](auto& state) { repair(state, work); });

    const auto measureTimes = [](const char* name, auto measure) {
        benchmark::RegisterBenchmark(name, measure)
            ->Unit(benchmark::kMillisecond)
            ->UseRealTime()
            ->Iterations(10);
    };
    measureTimes("first touch of a new mask", beginNewMask);
    measureTimes("enter clone", [](auto& state) { enterTool(state, KXModeClone); });
    measureTimes("enter erase", [](auto& state) { enterTool(state, KXModeErase); });
    measureTimes("erase a thing", eraseThing);
    measureTimes("enter noise reduction", [](auto& state) { enterTool(state, KXModeDenoise); });
    measureTimes("another strength of noise reduction", changeStrength);
    measureTimes("keep the cleaned picture", keepCleaned);
}

int main(int argc, char** argv) { return runInWindow(argc, argv, registerAll); }
