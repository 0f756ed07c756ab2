// How many pictures a photographer sees in a second while a filter is placed by its handle, and how
// long a color, a lookup table and a camera profile take: 24 megapixels, the default filters, a
// canvas of 1600 x 1000. Needs a display.

#include "CanvasEditor.h"
#include "document/RWCommon.h"
#include "editors/EffectFile.h"
#include "editors/KXActiveFilterModel.h"
#include "editors/KXFilterSettings.h"
#include "editors/KXLUTModelCollection.h"
#include "tiffBytes.h"
#include "tools/pipette/WhiteBalancePick.h"

#include <QTemporaryDir>

struct Handle {
    KXMode mode;
    const char* filter;
    QMap<QString, double> values; // so that there is something to see
};

static std::shared_ptr<KXImageEffect> effectOf(const Editor& editor, const char* filter)
{
    const auto layer = editor.document->imageProcessor()->activeLayer();
    const auto found = std::ranges::find(
        layer->subLayers(), QString(filter) + "AdjustmentLayer", &KXLayer::identifier);
    (*found)->setEnabled(true);
    return (*found)->effects().front();
}

static void enter(const Editor& editor, KXMode mode, const std::shared_ptr<KXImageEffect>& effect,
    const std::shared_ptr<KXFilterSettings>& settings)
{
    const auto window = editor.document->appState();
    settings->effect = effect;
    settings->layer = effect->parent();
    window->currentModeFilterSettings = settings;
    window->settings<KXActiveFilterModel>()->topBottomEffect = effect;
    window->transitStartWithRelease(mode);
    waitUntil([&] { return window->isCurrentMode({mode}); });
}

static void dragHandle(benchmark::State& state, const Handle& handle)
{
    const Editor editor;
    const auto& view = dynamic_cast<KXImageView&>(editor.canvas);
    const auto effect = effectOf(editor, handle.filter);
    effect->setValues(handle.values, "Values");
    if (handle.mode == KXModeSunLightRays) { // under the hand
        const auto [size, toView] = view.seenPicture();
        const QPointF hand = Drawing::begin(editor.canvas);
        const QPointF sun = toView.inverted().map(QPointF(hand.x(), view.height() - hand.y()));
        effect->setValues(
            {{"X", 100 * sun.x() / size.width()}, {"Y", 100 * (1 - sun.y() / size.height())}},
            "Sun");
    }
    enter(editor, handle.mode, effect, std::make_shared<KXFilterSettings>());
    waitSeconds(3);
    PaintedPictures pictures(*editor.document, editor.canvas);
    const Drawing drawing(editor.canvas);
    for (auto _ : state) {
        const int before = pictures.count;
        waitUntil([&] { return pictures.count > before; });
    }
    state.counters["pictures"] = benchmark::Counter(pictures.count, benchmark::Counter::kIsRate);
}

// Where the pointer has gone beyond what the lens knows.
static void fillLens(benchmark::State& state)
{
    const Editor editor;
    const auto picture = editor.document->imageProcessor();
    waitSeconds(3);
    int place = 0;
    for (auto _ : state) {
        place = (place + 1234) % 3500;
        bool isThere = false;
        picture->render({.region = QRectF(place + 500, place, 85, 85),
                            .colorSpace = 1,
                            .isClamped = true,
                            .lane = RenderLane::Rough},
            [&](const RenderAnswer&) { isThere = true; });
        waitUntil([&] { return isThere; });
    }
}

static void pickWhiteBalance(benchmark::State& state)
{
    const Editor editor;
    const auto effect = effectOf(editor, "WhiteBalance");
    waitSeconds(3);
    const KXGuard guard;
    for (auto _ : state) {
        WhiteBalancePick pick;
        pick.effect = effect;
        pick.layer = effect->parent();
        bool isPicked = false;
        pick.setHotSpot({2000, 1500}, editor.document, guard, [&] { isPicked = true; });
        waitUntil([&] { return isPicked; });
    }
}

// From the name in the menu to the picture.
static void showFiles(benchmark::State& state, const Editor& editor,
    const std::shared_ptr<KXEffectParameter>& parameter, const QStringList& paths)
{
    waitSeconds(3);
    EffectFile file;
    PatchedPictures pictures(editor.canvas, true);
    int number = 0;
    for (auto _ : state) {
        const int before = pictures.count;
        file.use(paths[++number % paths.size()], parameter, "File", nullptr);
        waitUntil([&] { return pictures.count > before; });
        state.PauseTiming();
        waitSeconds(0.5);
        state.ResumeTiming();
    }
}

static void showLookupTable(benchmark::State& state)
{
    const Editor editor;
    showFiles(state, editor, effectOf(editor, "LUTMapping")->parameterWithIdentifier("Texture"),
        KXLUTModelCollection::bundleLutPaths());
}

static void showCameraProfile(benchmark::State& state)
{
    const QTemporaryDir folder;
    QStringList paths;
    for (const double stops : {-1., -0.5, 0.5, 1.}) {
        paths << folder.filePath(QString::number(stops) + ".dcp");
        QFile file(paths.back());
        if (file.open(QFile::WriteOnly))
            file.write(tiffBytes({{51109, {TiffEntry::Signed, {stops}}}}, {}, 0x4352));
    }
    const Editor editor(0, cameraPicture());
    showFiles(state, editor,
        RWCommon::effectParameterWithIdentifier("Texture", "VQRLRawDevelopCommonEffect",
            editor.document->imageProcessor()->activeLayer()),
        paths);
}

static void registerAll()
{
    const std::pair<const char*, Handle> handles[] = {
        {"band", {KXModeAdjGradient, "AdjustableGradient", {{"TopExposure", -50}}}},
        {"lighting", {KXModeAdjGradient, "TopBottomLighting", {{"TopLighting", -50}}}},
        {"two colors",
            {KXModeBiColor, "BiColorToning",
                {{"TopColorEnabled", 10}, {"BottomColorEnabled", 10}}}},
        {"sun", {KXModeSunLightRays, "SunRays", {{"Amount", 60}}}},
        {"vignette", {KXModeVingette, "Vignette", {{"Amount", 60}}}},
    };
    for (const auto& [name, handle] : handles)
        measurePictures(name, [=](auto& state) { dragHandle(state, handle); });
    const auto measureTimes = [](const char* name, auto measure) {
        benchmark::RegisterBenchmark(name, measure)
            ->Unit(benchmark::kMillisecond)
            ->UseRealTime()
            ->Iterations(10);
    };
    measureTimes("lens", fillLens);
    measureTimes("picked white balance", pickWhiteBalance);
    measureTimes("lookup table", showLookupTable);
    measureTimes("camera profile", showCameraProfile);
}

int main(int argc, char** argv) { return runInWindow(argc, argv, registerAll); }
