// How many pictures a photographer sees in a second while a slider moves, the pointer walks through
// the blend modes, or the photograph is cropped or a layer transformed: 24 megapixels, the filters
// of the default workspace, a canvas of 1600 x 1000. Needs a display.

#include "CanvasEditor.h"
#include "layers/KXMask.h"
#include "looks/KXWorkspaceService.h"
#include "tools/crop/KXCropModeSettings.h"
#include "tools/transform/KXTransformSettings.h"

static Change movement(const Layer& layer, const char* filter, const char* name)
{
    return [value = parameter(layer, filter, name)](
               int step) { value->setContinuousChangedValue(10 + step % 40); };
}

struct Slider {
    const char *filter, *parameter;
    double zoom;
    bool isOfCameraFile = false;
};

static void countPictures(benchmark::State& state, const Editor& editor, const Change& change)
{
    waitSeconds(2);
    PaintedPictures pictures(*editor.document, editor.canvas);
    countPictures(state, pictures, change);
}

static void moveSlider(benchmark::State& state, const Slider& slider)
{
    const Editor editor(slider.zoom, slider.isOfCameraFile ? cameraPicture() : jpegPicture());
    const Layer layer = editor.document->imageProcessor()->activeLayer();
    countPictures(state, editor, movement(layer, slider.filter, slider.parameter));
}

// ---- five layers, each with filters at work

static void adjust(const Layer& layer, double strength)
{
    parameter(layer, "HDRBasic", "Exposure")->setValue(10 * strength);
    parameter(layer, "HDRBasic", "Contrast")->setValue(15 * strength);
    parameter(layer, "HDRBasic", "Shadows")->setValue(20 * strength);
    parameter(layer, "Color", "Vibrance")->setValue(20 * strength);
    parameter(layer, "Structure", "Structure")->setValue(20 * strength);
}

static Layer addLayer(KXImageProcessor& processor, bool isPicture)
{
    const Layer layer = isPicture
        ? processor.createOriginalImageLayerAtIndex(processor.layers().size(), "Picture")
        : processor.createLayer();
    processor.setActiveLayer(layer);
    KXWorkspaceService::resetToDefaultWorkspace(*processor.activeLayer());
    return layer;
}

// From the photograph up; the middle one is another picture, turned and smaller, or an adjustment.
static std::vector<Layer> addLayers(KXImageProcessor& processor, bool hasPicture)
{
    for (int i = 1; i < 5; ++i)
        addLayer(processor, hasPicture && i == 2);
    const std::vector<Layer> layers = processor.layers();
    for (size_t i = 0; i < layers.size(); ++i)
        adjust(layers[i], i % 2 ? -0.8 : 1);
    layers[1]->createMask();
    layers[1]->mask()->generateGradientWithBlend(0.2, {0.5, 0.5}, 0.3, false);
    layers[1]->mask()->applyGradient();
    layers[3]->setBlendMode(KXBlendMode::blendModeWithIdentifier("SoftLight"));
    layers[3]->setAmount(0.6);
    if (hasPicture)
        layers[2]->setAffineTransform(QTransform(0.7, 0.1, -0.1, 0.7, 900, 500));
    return layers;
}

struct LayerWork {
    enum What { Exposure, Structure, Opacity, BlendMode } what;
    int layer; // from the photograph up
    bool hasPicture;
};

static Change changeOf(const LayerWork& work, const Layer& layer)
{
    switch (work.what) {
    case LayerWork::Exposure:
        return movement(layer, "HDRBasic", "Exposure");
    case LayerWork::Structure:
        return movement(layer, "Structure", "Structure");
    case LayerWork::Opacity:
        return [=](int step) { layer->setAmount(0.5 + step % 40 * 0.01); };
    case LayerWork::BlendMode:
        break;
    }
    std::vector<KXBlendMode> modes;
    for (const auto& mode : KXBlendMode::blendModeInstances())
        if (mode)
            modes.push_back(*mode);
    return [=](int step) { layer->setBlendMode(modes[step % modes.size()]); };
}

static void workOnLayer(benchmark::State& state, const LayerWork& work)
{
    const Editor editor;
    KXImageProcessor& processor = *editor.document->imageProcessor();
    const Layer layer = addLayers(processor, work.hasPicture)[work.layer];
    processor.setActiveLayer(layer);
    const auto history = processor.historyManager();
    if (work.what == LayerWork::BlendMode) // as while the menu is open
        history->startTemporaryHistoryMode();
    countPictures(state, editor, changeOf(work, layer));
    if (work.what == LayerWork::BlendMode)
        history->cancelTemporaryHistory();
}

// ---- the crop tool

static void useTool(const Editor& editor, KXMode tool)
{
    const auto state = editor.document->appState();
    state->transitStartWithRelease(tool);
    waitUntil([&] { return state->isCurrentMode({tool}); });
}

// Until it is seen: the frame after the key, then the cropped picture after Return.
static void enterAndApply(benchmark::State& state, bool measuresApply)
{
    const Editor editor;
    PatchedPictures pictures(editor.canvas);
    auto* crop = editor.document->appState()->settings<KXCropModeSettings>();
    double width = 4000;
    for (auto _ : state) {
        state.PauseTiming();
        waitSeconds(3);
        for (const KXMode tool : {KXModeCrop, KXModeHand}) {
            const bool isMeasured = measuresApply == (tool == KXModeHand);
            if (isMeasured)
                state.ResumeTiming();
            useTool(editor, tool);
            const int before = pictures.count;
            waitUntil([&] { return pictures.count > before; });
            if (isMeasured)
                state.PauseTiming();
            crop->change([&](CropFrame& frame) { frame.setSize({width -= 100, 2000}); });
        }
        state.ResumeTiming();
    }
}

static void changeFrame(benchmark::State& state, void (*change)(CropFrame& frame, int step))
{
    const Editor editor;
    useTool(editor, KXModeCrop);
    waitSeconds(3);
    PatchedPictures pictures(editor.canvas);
    auto* crop = editor.document->appState()->settings<KXCropModeSettings>();
    countPictures(state, pictures,
        [=](int step) { crop->change([=](CropFrame& frame) { change(frame, step); }); });
}

static void restWithFrame(benchmark::State& state)
{
    const Editor editor;
    useTool(editor, KXModeCrop);
    editor.document->appState()->settings<KXCropModeSettings>()->change(
        [](CropFrame& frame) { frame.setAngle(0.1); });
    waitSeconds(3);
    for (auto _ : state)
        waitSeconds(2);
}

// ---- free transform

// A second picture with ten filters lies over the photograph, and its tool is in use.
class TransformEditor : public Editor {
public:
    TransformEditor()
    {
        KXImageProcessor& processor = *document->imageProcessor();
        const Layer layer = addLayer(processor, true);
        adjust(layer, 1);
        const std::pair<const char*, const char*> others[] = {{"WhiteBalance", "Temperature"},
            {"Denoise", "Luminance"}, {"Haze", "Amount"}, {"Vignette", "Amount"},
            {"Grain", "Amount"}, {"Glow", "Amount"}, {"Sharpen", "Amount"}};
        for (const auto& [filter, name] : others)
            parameter(layer, filter, name)->setValue(20);
        waitSeconds(3);
        useTool(*this, KXModeTransform);
        waitSeconds(3);
    }

    void move(int step) const
    {
        TransformFrame frame = *transform.frame();
        frame.moveBy(QPointF(1, 0.5) * (step % 40 < 20 ? 30 : -30));
        frame.setAngle(10 + step * 0.1); // never the same picture
        transform.drag(frame, "Move");
    }

    KXTransformSettings& transform = *document->appState()->settings<KXTransformSettings>();
};

static void transformLayer(benchmark::State& state)
{
    const TransformEditor editor;
    PatchedPictures pictures(editor.canvas, true);
    countPictures(state, pictures, [&](int step) { editor.move(step); });
}

static void useTransform(benchmark::State& state)
{
    const TransformEditor editor;
    for (auto _ : state) {
        state.PauseTiming();
        useTool(editor, KXModeHand);
        waitSeconds(2);
        state.ResumeTiming();
        useTool(editor, KXModeTransform);
        editor.canvas.repaint();
    }
}

// From the last movement to the last rendering, which is the sharp one.
static void restAfterMoves(benchmark::State& state)
{
    const TransformEditor editor;
    double last = 0, secondsToSharp = 0;
    KXObservers renderings;
    renderings.add(KXImageProcessorDidEndProcessingNotification, editor.document->imageProcessor(),
        [&] { last = currentTime(); });
    for (auto _ : state) {
        state.PauseTiming();
        for (int step = 1; step <= 20; ++step) {
            editor.move(step);
            waitSeconds(0.01);
        }
        const double start = currentTime();
        waitSeconds(3);
        secondsToSharp += last - start;
        state.ResumeTiming();
        waitSeconds(2);
    }
    state.counters["sharp"]
        = benchmark::Counter(secondsToSharp, benchmark::Counter::kAvgIterations);
}

static void registerAll()
{
    const std::pair<const char*, Slider> sliders[] = {
        {"exposure", {"HDRBasic", "Exposure", 0}},
        {"structure", {"Structure", "Structure", 0}},
        {"vignette", {"Vignette", "Amount", 0}},
        {"perspective", {"Develop", "Vertical", 0}},
        {"turned photograph", {"Develop", "Rotate", 0}},
        {"distortion", {"Develop", "Distortion", 0}},
        {"dark corners", {"Develop", "Vignette", 0}},
        {"perspective of a camera file", {"Develop", "Vertical", 0, true}},
        {"exposure at 100 %", {"HDRBasic", "Exposure", 100}},
        {"denoise at 100 %", {"Denoise", "Luminance", 100}},
        {"exposure at 400 %", {"HDRBasic", "Exposure", 400}},
    };
    const std::pair<const char*, LayerWork> layerWorks[] = {
        {"5 layers: exposure of the lowest", {LayerWork::Exposure, 0, false}},
        {"5 layers: exposure of the middle", {LayerWork::Exposure, 2, false}},
        {"5 layers: exposure of the topmost", {LayerWork::Exposure, 4, false}},
        {"5 layers: structure of the lowest", {LayerWork::Structure, 0, false}},
        {"5 layers: opacity of the middle", {LayerWork::Opacity, 2, false}},
        {"5 layers: blend modes of the middle", {LayerWork::BlendMode, 2, false}},
        {"5 layers: blend modes of the topmost", {LayerWork::BlendMode, 4, false}},
        {"5 with a picture: exposure of the lowest", {LayerWork::Exposure, 0, true}},
        {"5 with a picture: exposure of the picture", {LayerWork::Exposure, 2, true}},
        {"5 with a picture: its blend modes", {LayerWork::BlendMode, 2, true}},
    };
    for (const auto& [name, slider] : sliders)
        measurePictures(name, [=](auto& state) { moveSlider(state, slider); });
    for (const auto& [name, work] : layerWorks)
        measurePictures(name, [=](auto& state) { workOnLayer(state, work); });

    const auto measure = [](const char* name, auto work) {
        benchmark::RegisterBenchmark(name, work)
            ->Unit(benchmark::kMillisecond)
            ->UseRealTime()
            ->MeasureProcessCPUTime()
            ->Iterations(5);
    };
    measure("crop: until the frame is there", [](auto& state) { enterAndApply(state, false); });
    measure("crop: until the picture is cropped", [](auto& state) { enterAndApply(state, true); });
    measure("crop: a resting frame", restWithFrame);
    measure("transform: until the frame is there", useTransform);
    measure("transform: a resting frame, until it is sharp", restAfterMoves);
    measurePictures("transform: moving and turning", transformLayer);
    measurePictures("crop: turning", [](auto& state) {
        changeFrame(state, [](CropFrame& frame, int step) { frame.setAngle(step % 100 * 0.007); });
    });
    measurePictures("crop: dragging a corner", [](auto& state) {
        changeFrame(state, [](CropFrame& frame, int step) {
            frame.dragSide({1, 1}, QPointF(1, 1) * (step % 40 < 20 ? -60 : 60));
        });
    });
}

int main(int argc, char** argv) { return runInWindow(argc, argv, registerAll); }
