#include "commands/editReactions.h"

#include "commands/notifications.h"
#include "commands/toolReactions.h"
#include "document/KXDocument.h"
#include "document/KXInjectorService.h"
#include "document/KXLyrValidateURLs.h"
#include "document/RWCommon.h"
#include "looks/KXWorkspaceService.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"
#include "sheets/KXProgress.h"

// ---- history

void undo(KXDocument& document, const QVariant&) { document.historyManager()->undo(); }

void redo(KXDocument& document, const QVariant&) { document.historyManager()->redo(); }

bool canUndo(KXDocument& document, const QVariant&) { return document.historyManager()->canUndo(); }

bool canRedo(KXDocument& document, const QVariant&) { return document.historyManager()->canRedo(); }

static QString titleWithStep(const char* title, const QString& step)
{
    return step.isEmpty() ? localized(title) : localized(title) + ' ' + localized(step);
}

QString undoTitle(KXDocument& document)
{
    const auto history = document.historyManager();
    return titleWithStep("Undo", history->canUndo() ? history->undoActionName() : QString());
}

QString redoTitle(KXDocument& document)
{
    const auto history = document.historyManager();
    return titleWithStep("Redo", history->canRedo() ? history->redoActionName() : QString());
}

// ---- filters

static std::shared_ptr<KXLayer> activeLayer(const KXDocument& document)
{
    return document.imageProcessor() ? document.imageProcessor()->activeLayer() : nullptr;
}

void resetFilter(KXDocument& document, const QVariant& layer)
{
    const auto filter = layer.value<std::shared_ptr<KXLayer>>();
    if (!filter)
        return;
    filter->resetAll();
    if (filter->identifier() == "DevelopAdjustmentLayer" && document.imageProcessor())
        document.imageProcessor()->clearVqrlCache();
}

void resetAllFilters(KXDocument& document, const QVariant&)
{
    if (const auto layer = activeLayer(document))
        layer->resetAdjustmentLayers();
    KXEditImageScreenAction::filterResetAll().fire();
}

void removeAllFilters(KXDocument& document, const QVariant&)
{
    if (const auto layer = activeLayer(document))
        layer->setWorkspace(KXWorkspaceService::loadEmptyWorkspace());
}

bool hasFilters(KXDocument& document, const QVariant&)
{
    const auto layer = activeLayer(document);
    return layer && !layer->visibleLayers().empty();
}

void resetParameter(KXDocument& document, const QVariant& names)
{
    const QVariantMap of = names.toMap();
    const auto parameter = RWCommon::effectParameterWithIdentifier(
        of["parameterID"].toString(), of["effectID"].toString(), activeLayer(document));
    if (parameter)
        parameter->reset();
}

void changeFilterTab(KXDocument& document, const QVariant& names)
{
    const QString tab = names.toMap()["parameterID"].toString();
    const QString identifier = names.toMap()["effectID"].toString();
    const auto effect = RWCommon::effectWithEffectIdentifier(identifier, activeLayer(document));
    if (tab.isEmpty() || !effect)
        return;
    postNotificationName(kKXChangeEffectTabGroup, effect, {{"tabName", tab}});
    postNotificationName(kKXScrollToEffectNotification, &document, {{"effectID", identifier}});
}

void toggleSingleViewMode(KXDocument& document, const QVariant&)
{
    KXEditImageScreenAction::singleViewMode().fire();
    document.appState()->setSingleViewMode(!document.appState()->isSingleViewMode());
}

bool isSingleViewMode(KXDocument& document) { return document.appState()->isSingleViewMode(); }

void collapseAllFilters(KXDocument& document, const QVariant&)
{
    document.appState()->collapseAllFilters();
}

void expandAllFilters(KXDocument& document, const QVariant&)
{
    document.appState()->expandAllFilters();
}

bool hasFilterList(KXDocument&, const QVariant&)
{
    return KXInjectorService::resolveImplementationClassForProtocol("KXAdjustListProtocol");
}

// ---- layers

static int indexAboveActiveLayer(const KXImageProcessor& processor)
{
    const auto& layers = processor.layers();
    return int(std::ranges::find(layers, processor.activeLayer()) - layers.begin()) + 1;
}

// Where no panel shows it, nobody would find the new layer again.
bool canAddLayer(KXDocument& document, const QVariant&)
{
    return document.imageProcessor() && document.imageProcessor()->canAddNewLayers()
        && KXInjectorService::resolveImplementationClassForProtocol("KXLayerListProtocol");
}

void addOriginalImageLayer(KXDocument& document, const QVariant&)
{
    if (const auto processor = document.imageProcessor())
        processor->setActiveLayer(processor->createOriginalImageLayerAtIndex(
            indexAboveActiveLayer(*processor), document.originalImageName()));
}

void addBracketItemImageLayer(KXDocument& document, const QVariant& exposure)
{
    const auto processor = document.imageProcessor();
    const QUrl url = exposure.toMap()["url"].toUrl();
    if (!processor || url.isEmpty())
        return;
    QPointer<QWidget> window = document.appState()->currentWindow;
    const auto progress = KXProgress::progressHold(window, "Loading...");
    const auto show = [processor, url, window, progress](const std::shared_ptr<KXLayer>& layer) {
        if (layer)
            processor->setActiveLayer(layer);
        else
            KXDialogs::shared().alert(
                KXLyrValidateURLs::alertFileCouldNotBeOpened(url), window, [](KXAlertAnswer) {});
    };
    processor->createBracketImageLayerAtIndex(
        indexAboveActiveLayer(*processor), exposure.toMap()["name"].toString(), url, show);
}

// ---- looks

void applyPreset(KXDocument& document, const QVariant& index)
{
    if (numberOf(index, -1) >= 0)
        postNotificationName(KXKeySelectPresetByIndexNotification, document.appState(),
            {{"kKXNotificationPresetIndex", index}});
}

void applyPresetGroup(KXDocument& document, const QVariant& identifier)
{
    if (identifier.typeId() == QMetaType::QString)
        postNotificationName(KXKeySelectPresetGroupByIDNotification, document.appState(),
            {{"kKXNotificationPresetGroupID", identifier}});
}

void changePresetAmount(KXDocument&, const QVariant& step)
{
    if (const double amount = numberOf(step, 0))
        postNotificationName(kKXPresetAmountDidChangeNotification, {}, {{"step", amount}});
}

void resetPresetAmount(KXDocument&, const QVariant&)
{
    postNotificationName(kKXPresetAmountDidResetNotification);
}
