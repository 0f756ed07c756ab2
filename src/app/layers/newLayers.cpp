#include "document/KXLyrDocument.h"
#include "document/KXLyrValidateURLs.h"
#include "document/RWCommon.h"
#include "looks/KXWorkspaceService.h"
#include "picturefiles/PictureHeader.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"
#include "sheets/KXProgress.h"
#include "tables/commands.h"

// New layers come directly above the active one and are active from then on, with the filters of a
// new picture at hand. Each is one step of the history.

static bool canAddLayer(KXDocument& document, const QVariant&)
{
    return document.imageProcessor() && document.imageProcessor()->canAddNewLayers();
}

using Make = std::function<KXLayer::Ref(KXImageProcessor& processor, int index)>;

static void addLayer(KXDocument& document, const QString& step, const Make& make)
{
    const auto processor = document.imageProcessor();
    const auto& layers = processor->layers();
    const auto active = std::ranges::find(layers, processor->activeLayer());
    processor->finishDrawing(); // Undo brings back no handles
    document.pictureHistory()->registerHistoryWithActionName(step);
    const KXLayer::Ref layer = make(*processor, int(active - layers.begin()) + 1);
    layer->developLayer(); // the step shall have it from the beginning
    processor->setActiveLayer(layer);
    if (processor->editedLayer()) // a mask is being drawn, which goes on here
        processor->setEditedLayer(layer);
    KXWorkspaceService::resetToDefaultWorkspace(*processor->activeLayer());
}

static void addAdjustmentLayer(KXDocument& document, const QVariant&)
{
    KXEditImageScreenAction::layerAdded("New Adjustment Layer").fire();
    addLayer(document, "New Adjustment Layer",
        [](KXImageProcessor& processor, int index) { return processor.createLayerAtIndex(index); });
}

static void addOriginalImageLayer(KXDocument& document, const QVariant&)
{
    KXEditImageScreenAction::layerAdded("New Original Image Layer").fire();
    addLayer(document, "New Original Image Layer", [&](KXImageProcessor& processor, int index) {
        return processor.createOriginalImageLayerAtIndex(index, document.originalImageName());
    });
}

// ---- from files

namespace {

struct LayerFile {
    QUrl url;
    QString layerName, step;
    const char* progressTitle = nullptr;
    bool isExposure = false; // it lies as the photograph does, else it covers the picture upright
};

}

static KXAlert problemWith(const QUrl& file, int errorCode)
{
    if (errorCode == 2)
        return {RWCommon::messageTextForMinImageSize(), RWCommon::informativeTextForMinImageSize()};
    if (errorCode == 3)
        return {localized("The layer could not be added."),
            localized("A copy of the picture can't be written to the disk.")};
    return KXLyrValidateURLs::alertFileCouldNotBeOpened(file);
}

// There while the answer is held. A camera file may take long, which the sheet says then.
static std::shared_ptr<void> sheetWhileReading(
    const LayerFile& file, const QPointer<QWidget>& window)
{
    struct Sheet {
        std::shared_ptr<void> progress;
        KXDelayedCall takesLong{};
    };
    const auto sheet
        = std::make_shared<Sheet>(KXProgress::progressHold(window, file.progressTitle));
    if (RWCommon::isRawImage(file.url.toLocalFile()))
        sheet->takesLong.start(10, [window] { KXProgress::setTitle("RAW Processing...", window); });
    return sheet;
}

static void addReadLayer(KXDocument& document, const LayerFile& file, const KXLayer::Ref& layer)
{
    addLayer(document, file.step, [&](KXImageProcessor& processor, int index) {
        processor.addLayer(layer, index);
        return layer;
    });
    if (!file.isExposure)
        layer->setTextureScaleMode(1);
}

// Reads the file before anything changes, so that a bad one leaves no trace.
static void addLayerWithFile(KXDocument& document, const LayerFile& file)
{
    const QPointer<QWidget> window = document.appState()->currentWindow;
    const auto finish = [=, weak = document.weak_from_this(),
                            sheet = sheetWhileReading(file, window)](
                            const KXLayer::Ref& layer, int error) {
        const auto held = weak.lock();
        if (held && layer)
            addReadLayer(*held, file, layer);
        else if (held)
            KXDialogs::shared().alert(problemWith(file.url, error), window, [](KXAlertAnswer) {});
    };
    document.imageProcessor()->readImageLayer(file.layerName, file.url, !file.isExposure, finish);
}

static void addImageLayer(KXDocument& document, const QVariant&)
{
    const auto add = [weak = document.weak_from_this()](const QUrl& url) {
        const auto held = weak.lock();
        if (!held || url.isEmpty() || !canAddLayer(*held, {}))
            return;
        KXEditImageScreenAction::layerAdded("New Image Layer").fire();
        const QString name = url.fileName();
        addLayerWithFile(
            *held, {url, name, "New Image Layer: " + name, "Adding New Image Layer..."});
    };
    RWCommon::selectCustomTexture(
        document.appState()->currentWindow, add, document.folderOfPhotograph());
}

static void addBracketItemImageLayer(KXDocument& document, const QVariant& exposure)
{
    const QUrl url = exposure.toMap()["url"].toUrl();
    if (url.isEmpty())
        return;
    KXEditImageScreenAction::layerAdded("New HDR Bracket Layer").fire();
    const QString name = exposure.toMap()["name"].toString();
    addLayerWithFile(document,
        {document.cachedUrlForPath(url.toLocalFile()), name, "New Image Layer: " + name,
            "Loading...", true});
}

static const bool registered = registerCommands({
    {COMMAND(KXUIIdAddAdjustmentLayer), .title = "Add New Adjustment Layer",
        .reaction = addAdjustmentLayer, .isPossible = canAddLayer},
    {COMMAND(KXUIIdAddImageLayer), .title = "Add New Image Layer...", .reaction = addImageLayer,
        .isPossible = canAddLayer},
    {COMMAND(KXUIIdAddOriginalImageLayer), .title = "Add New Original Image Layer",
        .reaction = addOriginalImageLayer, .isPossible = canAddLayer},
    {COMMAND(KXUIIdAddBracketItemImageLayer), .reaction = addBracketItemImageLayer,
        .isPossible = canAddLayer},
});
