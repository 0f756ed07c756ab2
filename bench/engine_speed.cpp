// Speed of the engine on 24 megapixels. Beside each time stands its floor: the bytes that have to
// be read and written at least, at the speed of this machine's memory.

#include "defaultFilters.h"
#include "layers/KXImageEffect.h"
#include "merging/mergedBracket.h"
#include "picturefiles/KXImageUtils.h"
#include "rendering/KXVqrlService.h"
#include "rendering/RenderCache.h"
#include "retouch/KXCloneAndStampProcessor.h"
#include "retouch/erasing.h"
#include "scenes.h"

#include <QDir>
#include <QElapsedTimer>
#include <QFileInfo>
#include <QGuiApplication>

#include <benchmark/benchmark.h>

#include <opencv2/imgproc.hpp>

#include <tbb/parallel_for.h>

static double bytesPerSecond()
{
    static const double measured = [] {
        std::vector<char> from(256 << 20, 1), to(from.size());
        double best = 1e9;
        for (int run = 0; run < 5; ++run) {
            QElapsedTimer time;
            time.start();
            tbb::parallel_for(size_t(0), from.size(), size_t(1 << 20),
                [&](size_t start) { std::memcpy(&to[start], &from[start], 1 << 20); });
            best = std::min(best, time.nsecsElapsed() / 1e9);
        }
        return 2 * double(from.size()) / best;
    }();
    return measured;
}

static void setFloor(benchmark::State& state, double bytes)
{
    state.counters["floor_ms"] = bytes / bytesPerSecond() * 1000;
}

static void waitFor(const bool& isDone)
{
    while (!isDone)
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

static std::shared_ptr<KXImageProcessor> opened(const QString& path, bool isFast)
{
    const auto processor = std::make_shared<KXImageProcessor>();
    bool isDone = false;
    processor->loadImageFromURLs(
        {QUrl::fromLocalFile(path)}, isFast, [&](const auto&, const auto&) { isDone = true; });
    waitFor(isDone);
    return processor;
}

static void setValue(
    KXImageProcessor& processor, const char* filter, const char* name, double value)
{
    for (const auto& layer : processor.activeLayer()->subLayers())
        if (layer->identifier() == QString(filter) + "AdjustmentLayer")
            for (const auto& effect : layer->effects())
                if (const auto parameter = effect->parameterWithIdentifier(name))
                    parameter->setValue(value);
}

// Ten filters at work, as in a picture that somebody has spent some time with.
static void setTenFilters(KXImageProcessor& processor)
{
    addDefaultFilters(processor);
    setValue(processor, "HDRBasic", "Contrast", 20);
    setValue(processor, "HDRBasic", "Shadows", 30);
    setValue(processor, "WhiteBalance", "Temperature", 10);
    setValue(processor, "Color", "Vibrance", 25);
    setValue(processor, "Denoise", "Luminance", 20);
    setValue(processor, "Structure", "Structure", 20);
    setValue(processor, "ColorRanges", "SaturationBlue", 20);
    setValue(processor, "SplitToning", "HighlightsSaturation", 20);
    setValue(processor, "Glow", "Amount", 15);
    setValue(processor, "Vignette", "Amount", 20);
    setValue(processor, "Sharpen", "Amount", 40);
}

// ---- opening

static void openToFirstPicture(benchmark::State& state, const QString& path)
{
    for (auto _ : state) {
        sharedRenderCache().clear();
        const auto processor = opened(path, true);
        bool isDone = false;
        processor->render({.size = {1500, 1000}, .wantsThumbnail = true},
            [&](const RenderAnswer&) { isDone = true; });
        waitFor(isDone);
    }
    setFloor(state, 2 * double(QFileInfo(path).size()) + 1500 * 1000 * 12);
}

// ---- merging, from the files to the light of the scene

static void merge(benchmark::State& state, int count, bool isHandHeld)
{
    const QStringList paths = bracketPictures(count, isHandHeld);
    KXHDRSettings settings;
    settings.ghostReduction = isHandHeld;
    for (auto _ : state)
        if (!mergedBracket(paths, settings, [](MergePhase) {}, {}))
            state.SkipWithError("not merged");
    setFloor(state, 24e6 * 3 * (2 * count + 2 * sizeof(float)));
}

// ---- a slider moves; the picture is shown at 1920 x 1280

struct Slider {
    const char *name, *filter, *parameter;
};

static void sliderStep(benchmark::State& state, const Slider& slider)
{
    const auto processor = opened(jpegPicture(), false);
    setTenFilters(*processor);
    double value = 0;
    for (auto _ : state) {
        setValue(*processor, slider.filter, slider.parameter, 10 + std::fmod(value += 1, 40));
        bool isDone = false;
        processor->render({.size = {1920, 1280}, .wantsThumbnail = true},
            [&](const RenderAnswer&) { isDone = true; });
        waitFor(isDone);
    }
    setFloor(state, 1920 * 1280 * 12 * 2);
}

// ---- the full size

static void fullSize(benchmark::State& state, bool isWritten)
{
    const auto processor = opened(jpegPicture(), false);
    setTenFilters(*processor);
    for (auto _ : state) {
        bool isDone = false;
        const auto write = [&](const RenderAnswer& answer) {
            if (isWritten)
                KXImageUtils::writeImage(
                    answer.image, QDir::tempPath() + "/lyrafen-speed.jpg", "public.jpeg", {}, {});
            isDone = true;
        };
        processor->render({.colorSpace = 1, .depth = 8, .usesCache = false}, write);
        waitFor(isDone);
    }
    setFloor(state, 24e6 * 6);
}

// ---- the clone tool; a region is shown in 1920 x 1280

static std::shared_ptr<KXCloneAndStampProcessor> entered(KXImageProcessor& processor)
{
    std::shared_ptr<KXCloneAndStampProcessor> clone;
    bool isDone = false;
    KXCloneAndStampProcessor::make(processor.snapshot(), [&](const auto& made) {
        clone = made.value_or(nullptr);
        isDone = true;
    });
    waitFor(isDone);
    return clone;
}

static void cloneDab(benchmark::State& state, QSizeF region)
{
    const auto processor = opened(jpegPicture(), false);
    const auto clone = entered(*processor);
    const QSizeF canvas = clone->canvasSize();
    clone->setRoi(QRectF(QPointF(), region.boundedTo(canvas)));
    clone->setSize({1920, 1280});
    clone->setResultCallback([](const auto&...) {});
    clone->setClonePoint({1000, 700});
    clone->setStampPoint({500, 400});
    clone->beginStroke();
    int step = 0;
    for (auto _ : state) {
        const QPointF place(500 + 10 * (++step % 50), 400);
        clone->updateAtRelativePoint({place.x() / canvas.width(), place.y() / canvas.height()},
            100 / canvas.height(), 100, 50);
    }
    setFloor(state, 210 * 200 * (8 * 4 + 12));
}

static void cloneWhole(benchmark::State& state)
{
    const auto processor = opened(jpegPicture(), false);
    const auto clone = entered(*processor);
    clone->setRoi(QRectF(QPointF(), clone->canvasSize()));
    clone->setSize({1920, 1280});
    clone->setResultCallback([](const auto&...) {});
    for (auto _ : state)
        clone->updateResult();
    setFloor(state, 1920 * 1280 * 12 * 2);
}

// ---- a thing of 600 x 600 pixels goes

static void eraseThing(benchmark::State& state)
{
    const auto processor = opened(jpegPicture(), false);
    const QSize size = processor->canvasSize().toSize();
    cv::Mat plane(size.height(), size.width(), CV_16UC1, cv::Scalar(0));
    cv::circle(plane, {plane.cols / 2, plane.rows / 2}, 300, cv::Scalar(65535), cv::FILLED);
    const MaskPixels marks = MaskPixels::fromPlane(plane);
    KXHistoryManager history;
    for (auto _ : state)
        if (!erasingLayer(processor->snapshot(), marks, history.newTexturePathWithExtension("tif")))
            state.SkipWithError("not erased");
    setFloor(state, 24e6 * (6 + 8 * 2)); // to be read, and the result with its file
}

int main(int argc, char** argv)
{
    const QGuiApplication application(argc, argv);
    KXVqrlService::vqrlInitWithResourcePath({});

    const auto add = [](const char* name, auto measure) {
        benchmark::RegisterBenchmark(name, measure)
            ->Unit(benchmark::kMillisecond)
            ->UseRealTime()
            ->MeasureProcessCPUTime();
    };
    add("open JPEG", [](auto& state) { openToFirstPicture(state, jpegPicture()); });
    add("open camera file", [](auto& state) { openToFirstPicture(state, cameraPicture()); });
    add("merge 3 from a tripod", [](auto& state) { merge(state, 3, false); });
    add("merge 3 from the hand", [](auto& state) { merge(state, 3, true); });
    add("merge 7 from the hand", [](auto& state) { merge(state, 7, true); });
    static constexpr Slider sliders[] = {{"slider: tone", "HDRBasic", "Exposure"},
        {"slider: shadows", "HDRBasic", "Shadows"}, {"slider: structure", "Structure", "Structure"},
        {"slider: color ranges", "ColorRanges", "LightnessOrange"},
        {"slider: denoise", "Denoise", "Luminance"}, {"slider: last filter", "Sharpen", "Amount"}};
    for (const Slider& slider : sliders)
        add(slider.name, [slider](auto& state) { sliderStep(state, slider); });
    add("full size", [](auto& state) { fullSize(state, false); });
    add("export JPEG", [](auto& state) { fullSize(state, true); });

    add("clone: dab at 100 %", [](auto& state) { cloneDab(state, {1920, 1280}); });
    add("clone: dab on the whole picture", [](auto& state) { cloneDab(state, {1e9, 1e9}); });
    add("clone: whole picture", cloneWhole);
    add("clone: entering", [](auto& state) {
        const auto processor = opened(jpegPicture(), false);
        for (auto _ : state)
            entered(*processor);
        setFloor(state, 24e6 * 6);
    });
    add("erase", eraseThing);

    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
