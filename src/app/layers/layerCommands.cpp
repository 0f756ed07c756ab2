#include "document/KXDocument.h"
#include "layers/LayerSelection.h"
#include "processor/merging.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"
#include "sheets/KXProgress.h"
#include "tables/commands.h"

// ---- what a command works on

// By their places, from the bottom: the layers that come with the command, else those that are
// chosen together, else the active one.
static QList<int> chosenLayers(KXDocument& document, const QVariant& object)
{
    const auto processor = document.imageProcessor();
    if (!processor)
        return {};
    const auto& selected = document.appState()->settings<LayerSelection>()->selectedLayerIdxs();
    KXLayer::Refs given = object.value<KXLayer::Refs>();
    if (const auto layer = object.value<KXLayer::Ref>())
        given = {layer};

    QList<int> places;
    for (int place = 0; place < int(processor->layers().size()); ++place) {
        const KXLayer::Ref& layer = processor->layers()[place];
        const bool isChosen = !given.empty() ? std::ranges::count(given, layer)
            : selected.size() > 1            ? selected.contains(place)
                                             : layer == processor->activeLayer();
        if (isChosen)
            places << place;
    }
    return places;
}

// The same but for the photograph at the bottom, which stays as it is.
static KXLayer::Refs changeableLayers(KXDocument& document, const QVariant& object)
{
    KXLayer::Refs layers;
    for (const int place : chosenLayers(document, object))
        if (place > 0)
            layers.push_back(document.imageProcessor()->layers()[place]);
    return layers;
}

// For commands on one layer, whatever else is chosen. Null for the photograph.
static KXLayer::Ref changeableLayer(KXDocument& document, const QVariant& object)
{
    const auto processor = document.imageProcessor();
    if (!processor)
        return nullptr;
    const auto given = object.value<KXLayer::Ref>();
    const KXLayer::Ref layer = given ? given : processor->activeLayer();
    const bool isThere = std::ranges::count(processor->layers(), layer) > 0;
    return isThere && layer != processor->initialLayer() ? layer : nullptr;
}

static bool hasChangeableLayer(KXDocument& document, const QVariant& object)
{
    return changeableLayer(document, object) != nullptr;
}

// Layers come back without the handles of a gradient.
static void applyGradient(const KXDocument& document)
{
    document.imageProcessor()->finishDrawing();
}

// ---- merging

// Without several chosen ones, those up to the active layer, or all.
static QList<int> layersToMerge(KXDocument& document, const QVariant& object, LeaveState state)
{
    if (state == LeaveState::Rasterized) {
        const KXLayer::Ref layer = changeableLayer(document, object);
        return layer ? chosenLayers(document, QVariant::fromValue(layer)) : QList<int>();
    }
    QList<int> places = chosenLayers(document, object);
    if (places.size() == 1) {
        const int last = state == LeaveState::All
            ? int(document.imageProcessor()->layers().size()) - 1
            : places.front();
        places.resize(last + 1);
        std::iota(places.begin(), places.end(), 0);
    }
    return places;
}

template <LeaveState state> static bool canMergeLayers(KXDocument& document, const QVariant& object)
{
    const auto processor = document.imageProcessor();
    return processor && (state != LeaveState::Stamped || processor->canAddNewLayers())
        && !Merge(processor->snapshot(), layersToMerge(document, object, state), state)
                .merged.empty();
}

template <LeaveState state> static void mergeLayers(KXDocument& document, const QVariant& object)
{
    if (state == LeaveState::Stamped)
        KXEditImageScreenAction::layerAdded("New Stamped Layer").fire();
    applyGradient(document);
    const QPointer<QWidget> window = document.appState()->currentWindow;
    const auto progress = KXProgress::progressHold(
        window, state == LeaveState::Rasterized ? "Rasterize..." : "Merging...");
    const auto finish = [window, progress](const Result<>& merged) {
        if (!merged)
            KXDialogs::shared().alert(
                {localized("The layers could not be merged."), merged.error().text}, window,
                [](KXAlertAnswer) {});
    };
    document.imageProcessor()->mergeLayersWithIndexes(
        layersToMerge(document, object, state), state, finish);
}

// ---- single layers

static void showOrHideLayer(KXDocument& document, const QVariant& object)
{
    const KXLayer::Ref layer = changeableLayer(document, object);
    document.pictureHistory()->registerHistoryWithActionName(
        layer->isEnabled() ? "Hide Layer" : "Show Layer");
    layer->setEnabled(!layer->isEnabled());
}

static QString showOrHideTitle(KXDocument& document, const QVariant& object)
{
    const KXLayer::Ref layer = changeableLayer(document, object);
    return localized(!layer || layer->isEnabled() ? "Hide Layer" : "Show Layer");
}

static void deleteLayers(KXDocument& document, const QVariant& object)
{
    const KXLayer::Refs layers = changeableLayers(document, object);
    applyGradient(document);
    if (layers.size() > 1)
        document.pictureHistory()->registerHistoryWithActionName("Layers Deleted");
    for (const KXLayer::Ref& layer : layers) {
        KXEditImageScreenAction::layerRemoved().fire();
        document.imageProcessor()->removeLayer(layer);
    }
}

static bool canDeleteLayers(KXDocument& document, const QVariant& object)
{
    return !changeableLayers(document, object).empty();
}

static QString deleteTitle(KXDocument& document, const QVariant& object)
{
    return localized(chosenLayers(document, object).size() > 1 ? "Delete Layers" : "Delete Layer");
}

static void duplicateLayer(KXDocument& document, const QVariant& object)
{
    applyGradient(document);
    document.pictureHistory()->registerHistoryWithActionName("Duplicate Layer");
    document.imageProcessor()->duplicateLayer(changeableLayer(document, object));
}

static bool canDuplicateLayer(KXDocument& document, const QVariant& object)
{
    return hasChangeableLayer(document, object) && document.imageProcessor()->canAddNewLayers();
}

static void renameLayer(KXDocument& document, const QVariant& object)
{
    postNotificationName(KXLayerShouldBeRenamedNotification, changeableLayer(document, object));
}

static const bool registered = registerCommands({
    {COMMAND(KXUIIdLayersMergeVisible), .title = "Merge All Visible Layers",
        .reaction = mergeLayers<LeaveState::Shown>,
        .isPossible = canMergeLayers<LeaveState::Shown>},
    {COMMAND(KXUIIdLayersMergeAll), .title = "Merge All Layers",
        .reaction = mergeLayers<LeaveState::All>, .isPossible = canMergeLayers<LeaveState::All>},
    {COMMAND(KXUIIdLayersChangeSelect), .reaction = [](KXDocument&, auto&) {}}, // the list does it
    {COMMAND(KXUIIdLayersCreateStampedLayer), .title = "Create New Stamped Layer",
        .reaction = mergeLayers<LeaveState::Stamped>,
        .isPossible = canMergeLayers<LeaveState::Stamped>},
    {COMMAND(KXUIIdLayerDelete), .title = "Delete Layer", .reaction = deleteLayers,
        .isPossible = canDeleteLayers, .currentTitle = deleteTitle},
    {COMMAND(KXUIIdLayerRasterize), .title = "Rasterize Layer",
        .reaction = mergeLayers<LeaveState::Rasterized>,
        .isPossible = canMergeLayers<LeaveState::Rasterized>},
    {COMMAND(KXUIIdLayerDisable), .title = "Hide Layer", .reaction = showOrHideLayer,
        .isPossible = hasChangeableLayer, .currentTitle = showOrHideTitle},
    {COMMAND(KXUIIdLayerDuplicate), .title = "Duplicate Layer", .reaction = duplicateLayer,
        .isPossible = canDuplicateLayer},
    {COMMAND(KXUIIdLayerRename), .title = "Rename Layer…", .reaction = renameLayer,
        .isPossible = hasChangeableLayer},
    {COMMAND(KXUIIdBlendSubMenu)},
});
