// How fast the filter panel follows the hand: opening a document, scrolling with all filters open,
// a click on a layer until its filters show, a click on a look and one step of a slider until the
// window shows the changed picture, and the thumbnails of all looks. Needs a display.

#include "PaintedPictures.h"
#include "dialogs/KXWidgetDialogs.h"
#include "files/urls.h"
#include "filters/KXAdjustListViewController.h"
#include "lists/KXSCollectionView.h"
#include "looks/KXPresetService.h"
#include "looks/KXWorkspaceService.h"
#include "merging/KXHDRSettings.h"
#include "opening/KXLyrDocumentController.h"
#include "presets/KXThumbnailManager.h"
#include "scenes.h"
#include "sliders/KXSSliderView.h"
#include "theme/theme.h"
#include "views/subviews.h"
#include "window/KXWindowController.h"

#include <QApplication>
#include <QMouseEvent>
#include <QScrollBar>
#include <QWindow>

#include <benchmark/benchmark.h>

// The window of the editor, 1440 x 900, with a picture of 24 megapixels.
class Editor {
public:
    Editor()
    {
        controller.doOpenDocumentWithURLs(
            URLsArray({jpegPicture()}), KXHDRSettings::defaultSettings());
        waitUntil([this] { return document->documentLoaded(); });
        window->resize(1440, 900);
        waitSeconds(2);
    }
    ~Editor() { controller.closeAllDocuments(); }

    KXLyrDocumentController controller;
    std::shared_ptr<KXDocument> document = controller.openUntitledDocumentAndDisplay();
    QWidget* window = KXWindowController::sharedWindowController().window();
};

static KXSSliderView& slider(const QWidget& window, const char* title)
{
    for (QWidget* view : window.findChildren<QWidget*>("sliderView"))
        if (auto* slider = dynamic_cast<KXSSliderView*>(view); slider->titleString() == title)
            return *slider;
    qFatal("no slider %s", title);
}

static void moveSlider(benchmark::State& state, const char* title)
{
    Editor editor;
    PaintedPictures pictures(*editor.document, *editor.window->findChild<QWidget*>("imageView"));
    KXSSliderView& moved = slider(*editor.window, title);
    int step = 0;
    for (auto _ : state) {
        const int before = pictures.count;
        moved.changeValue(10 + ++step % 40);
        waitUntil([&] { return pictures.count > before; });
        state.PauseTiming();
        waitSeconds(0.5); // until the sharp picture is there, too
        state.ResumeTiming();
    }
}

static void openPanel(benchmark::State& state, bool isNew)
{
    const Editor editor;
    QWidget place;
    place.resize(300, 700);
    place.show();
    auto panel = std::make_unique<KXAdjustListViewController>();
    for (auto _ : state) {
        state.PauseTiming();
        if (isNew)
            panel = std::make_unique<KXAdjustListViewController>();
        panel->setMainModel(nullptr);
        waitSeconds(0.2);
        state.ResumeTiming();
        panel->setMainModel(editor.document);
        embedInContainer(panel->view(), &place);
        panel->view()->show();
        panel->outlineView->reconfigureItems();
        place.grab();
    }
}

static void scrollPanel(benchmark::State& state)
{
    Editor editor;
    editor.document->appState()->expandAllFilters();
    waitSeconds(1);
    auto* list = editor.window->findChild<QScrollArea*>("outlineView");
    int step = 0;
    for (auto _ : state) {
        list->verticalScrollBar()->setValue(++step * 12 % list->verticalScrollBar()->maximum());
        list->viewport()->repaint();
    }
}

// Sees when the window has painted the exposure of a layer.
class PaintedExposure : public QObject {
public:
    PaintedExposure() { qApp->installEventFilter(this); }
    double value = 0; // as painted last

protected:
    bool eventFilter(QObject* view, QEvent* event) override
    {
        if (event->type() == QEvent::Paint)
            if (const auto* slider = dynamic_cast<KXSSliderView*>(view);
                slider && slider->titleString() == "Exposure")
                value = slider->value();
        return false;
    }
};

static void setExposure(const KXLayer& layer, double value)
{
    for (const auto& filter : layer.subLayers())
        if (filter->identifier() == "HDRBasicAdjustmentLayer")
            filter->effects().front()->parameterWithIdentifier("Exposure")->setValue(value);
}

static void click(QWidget& view)
{
    const QPointF place = view.rect().center();
    for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
        QMouseEvent event(type, view.mapTo(view.window(), place), view.mapToGlobal(place),
            Qt::LeftButton, type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton, {});
        QApplication::sendEvent(view.window()->windowHandle(), &event);
    }
}

// Of 20 layers the two at the top have filters: those of the default workspace and of another one.
static void chooseLayer(benchmark::State& state, const char* workspace, bool opensAll)
{
    Editor editor;
    const auto picture = editor.document->imageProcessor();
    while (picture->canAddNewLayers())
        picture->createLayer();
    const auto top = picture->layers().back(), second = picture->layers().end()[-2];
    top->setWorkspace(KXWorkspaceService::loadWorkspaceWithIdentifier("default"));
    second->setWorkspace(KXWorkspaceService::loadWorkspaceWithIdentifier(workspace));
    setExposure(*top, 10);
    setExposure(*second, -10);
    if (opensAll)
        editor.document->appState()->expandAllFilters();
    waitSeconds(1);

    const auto* layers
        = dynamic_cast<KXSOutlineView*>(editor.window->findChild<QWidget*>("layersOutlineView"));
    const PaintedExposure painted;
    for (auto _ : state) {
        const bool isTop = picture->activeLayer() == top;
        click(*layers->items()[isTop ? 1 : 0]->view());
        waitUntil([&] { return painted.value == (isTop ? -10 : 10); });
        state.PauseTiming();
        waitSeconds(0.5);
        state.ResumeTiming();
    }
}

static void clickLooks(benchmark::State& state)
{
    Editor editor;
    PaintedPictures pictures(*editor.document, *editor.window->findChild<QWidget*>("imageView"));
    auto* tiles
        = dynamic_cast<KXSCollectionView*>(editor.window->findChild<QWidget*>("presetsView"));
    int step = 0;
    for (auto _ : state) {
        const int before = pictures.count;
        click(*tiles->cellAtIndex(++step % 3));
        waitUntil([&] { return pictures.count > before; });
        state.PauseTiming();
        waitSeconds(1);
        state.ResumeTiming();
    }
}

// All of the program, after a change of the layer below that makes every one of them look new.
static void showLooks(benchmark::State& state)
{
    Editor editor;
    const auto picture = editor.document->imageProcessor();
    const auto photograph = picture->activeLayer();
    picture->setActiveLayer(picture->createLayer());
    const KXPresets presets = KXPresetService::allPresets();
    size_t count = 0;
    KXThumbnailManager thumbnails;
    thumbnails.wantedPresets = [&] { return presets; };
    thumbnails.didUpdate = [&](const QString&) { ++count; };
    thumbnails.setSize({170, 115});
    thumbnails.setImageProcessor(picture);
    int step = 0;
    for (auto _ : state) {
        count = 0;
        setExposure(*photograph, ++step);
        thumbnails.updateThumbnails(0.2);
        waitUntil([&] { return count == presets.size(); });
        state.PauseTiming();
        waitSeconds(1);
        state.ResumeTiming();
    }
}

int main(int argc, char** argv)
{
    benchmark::Initialize(&argc, argv);
    const QApplication application(argc, argv);
    KXDialogs::setShared(std::make_unique<KXWidgetDialogs>());
    useDarkTheme();
    const std::pair<const char*, std::function<void(benchmark::State&)>> cases[] = {
        {"Exposure, one step", [](auto& state) { moveSlider(state, "Exposure"); }},
        {"Shadows, one step", [](auto& state) { moveSlider(state, "Shadows"); }},
        {"Structure, one step", [](auto& state) { moveSlider(state, "Structure"); }},
        {"the first panel", [](auto& state) { openPanel(state, true); }},
        {"another document in it", [](auto& state) { openPanel(state, false); }},
        {"scrolling, all filters open", scrollPanel},
        {"a click on a layer until its filters show",
            [](auto& state) { chooseLayer(state, "default", false); }},
        {"the same, all filters open", [](auto& state) { chooseLayer(state, "default", true); }},
        {"a click on a layer with other filters",
            [](auto& state) { chooseLayer(state, "black_and_white", true); }},
        {"a click on a look until the picture shows it", clickLooks},
        {"a change until all looks show it", showLooks},
    };
    for (const auto& [name, measure] : cases)
        benchmark::RegisterBenchmark(name, measure)
            ->Unit(benchmark::kMillisecond)
            ->UseRealTime()
            ->Iterations(30);
    benchmark::RunSpecifiedBenchmarks();
    KXWindowController::endSharedWindowController();
}
