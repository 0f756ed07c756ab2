#include "commands/notifications.h"
#include "commands/toolCommands.h"
#include "document/KXDocument.h"
#include "document/KXInjectorService.h"
#include "document/RWCommon.h"
#include "looks/KXWorkspaceService.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"

// ---- history

static void undo(KXDocument& document, const QVariant&) { document.historyManager()->undo(); }

static void redo(KXDocument& document, const QVariant&) { document.historyManager()->redo(); }

static bool canUndo(KXDocument& document, const QVariant&)
{
    return document.historyManager()->canUndo();
}

static bool canRedo(KXDocument& document, const QVariant&)
{
    return document.historyManager()->canRedo();
}

static QString titleWithStep(const char* title, const QString& step)
{
    return step.isEmpty() ? localized(title) : localized(title) + ' ' + localized(step);
}

static QString undoTitle(KXDocument& document, const QVariant&)
{
    const auto history = document.historyManager();
    return titleWithStep("Undo", history->canUndo() ? history->undoActionName() : QString());
}

static QString redoTitle(KXDocument& document, const QVariant&)
{
    const auto history = document.historyManager();
    return titleWithStep("Redo", history->canRedo() ? history->redoActionName() : QString());
}

// ---- filters

static std::shared_ptr<KXLayer> activeLayer(const KXDocument& document)
{
    return document.imageProcessor() ? document.imageProcessor()->activeLayer() : nullptr;
}

static void applyGradient(const KXDocument& document)
{
    if (const auto processor = document.imageProcessor())
        processor->finishDrawingInFilter();
}

void resetFilter(KXDocument& document, const QVariant& layer)
{
    const auto filter = layer.value<std::shared_ptr<KXLayer>>();
    if (!filter)
        return;
    applyGradient(document);
    filter->resetAll();
}

static bool canResetFilter(KXDocument&, const QVariant& layer)
{
    const auto filter = layer.value<std::shared_ptr<KXLayer>>();
    return filter && filter->canReset();
}

static void resetAllFilters(KXDocument& document, const QVariant&)
{
    applyGradient(document);
    if (const auto layer = activeLayer(document))
        layer->resetAdjustmentLayers();
    KXEditImageScreenAction::filterResetAll().fire();
}

static void removeAllFilters(KXDocument& document, const QVariant&)
{
    applyGradient(document);
    if (const auto layer = activeLayer(document))
        layer->setWorkspace(KXWorkspaceService::loadEmptyWorkspace());
}

static bool hasFilters(KXDocument& document, const QVariant&)
{
    const auto layer = activeLayer(document);
    return layer && std::ranges::any_of(layer->visibleLayers(), [](const auto& filter) {
        return !filter->kind().isDevelopment; // which always stays
    });
}

static bool canResetAnyFilter(KXDocument& document, const QVariant&)
{
    const auto layer = activeLayer(document);
    const auto canReset = [&](const auto& filter) {
        return (!filter->kind().isDevelopment || layer->isRaw()) && filter->canReset();
    };
    return layer
        && (layer->isDevelopedByLook() || std::ranges::any_of(layer->visibleLayers(), canReset));
}

static void resetParameter(KXDocument& document, const QVariant& names)
{
    const QVariantMap of = names.toMap();
    const auto parameter = RWCommon::effectParameterWithIdentifier(
        of["parameterID"].toString(), of["effectID"].toString(), activeLayer(document));
    if (parameter)
        parameter->reset();
}

static void changeFilterTab(KXDocument& document, const QVariant& names)
{
    const QString tab = names.toMap()["parameterID"].toString();
    const QString identifier = names.toMap()["effectID"].toString();
    const auto effect = RWCommon::effectWithEffectIdentifier(identifier, activeLayer(document));
    if (tab.isEmpty() || !effect)
        return;
    postNotificationName(kKXChangeEffectTabGroup, effect, tab);
    postNotificationName(kKXScrollToEffectNotification, &document, identifier);
}

// ---- the catalog

static bool isFilterCatalogVisible(KXDocument& document)
{
    return document.appState()->isFilterCatalogVisible();
}

static void changeFilterCatalogVisibility(KXDocument& document, const QVariant& wish)
{
    const auto state = document.appState();
    const bool isWished = wish.isValid() ? wish.toBool() : !state->isFilterCatalogVisible();
    state->setFilterCatalogVisible(isWished && state->isAdjustersVisible());
}

static void hideFilterCatalog(KXDocument& document, const QVariant&)
{
    document.appState()->setFilterCatalogVisible(false);
}

static bool canAddFilters(KXDocument& document, const QVariant&)
{
    const auto picture = document.imageProcessor();
    return document.appState()->isAdjustersVisible() && picture && picture->canAddNewFilters();
}

static QString filterCatalogTitle(KXDocument& document, const QVariant&)
{
    return localized(
        isFilterCatalogVisible(document) ? "Hide Filters Catalog" : "Show Filters Catalog");
}

// ---- the list

static void toggleSingleViewMode(KXDocument& document, const QVariant&)
{
    KXEditImageScreenAction::singleViewMode().fire();
    document.appState()->setSingleViewMode(!document.appState()->isSingleViewMode());
}

static bool isSingleViewMode(KXDocument& document)
{
    return document.appState()->isSingleViewMode();
}

static void collapseAllFilters(KXDocument& document, const QVariant&)
{
    document.appState()->collapseAllFilters();
}

static void expandAllFilters(KXDocument& document, const QVariant&)
{
    document.appState()->expandAllFilters();
}

static bool hasFilterList(KXDocument&, const QVariant&)
{
    return KXInjectorService::resolveImplementationClassForProtocol("KXAdjustListProtocol");
}

// ---- looks

static void applyPreset(KXDocument& document, const QVariant& index)
{
    if (const double number = numberOf(index, -1); number >= 0)
        postNotificationName(
            KXKeySelectPresetByIndexNotification, document.appState(), int(number));
}

static void applyPresetGroup(KXDocument& document, const QVariant& identifier)
{
    if (identifier.typeId() == QMetaType::QString)
        postNotificationName(
            KXKeySelectPresetGroupByIDNotification, document.appState(), identifier.toString());
}

static void changePresetAmount(KXDocument&, const QVariant& step)
{
    if (const double amount = numberOf(step, 0))
        postNotificationName(kKXPresetAmountDidChangeNotification, {}, amount);
}

static void resetPresetAmount(KXDocument&, const QVariant&)
{
    postNotificationName(kKXPresetAmountDidResetNotification);
}

static const bool registered = registerCommands({
    {COMMAND(KXUIIdUndo), .title = "Undo", .keys = {control('z')}, .reaction = undo,
        .isPossible = canUndo, .currentTitle = undoTitle},
    {COMMAND(KXUIIdRedo), .title = "Redo", .keys = {controlShift('z')}, .reaction = redo,
        .isPossible = canRedo, .currentTitle = redoTitle},
    {COMMAND(KXUIIdHistory), .title = "History"},
    {COMMAND(KXUIIdHistorySelectLevel)},
    {COMMAND(KXUIIdHistoryRefresh)},
    {COMMAND(KXUIIdSingleViewMode), .title = "Single View Mode", .reaction = toggleSingleViewMode,
        .isPossible = hasFilterList, .isOn = isSingleViewMode},
    {COMMAND(KXUIIdAllFiltersReset), .title = "Reset All Filters", .reaction = resetAllFilters,
        .isPossible = canResetAnyFilter},
    {COMMAND(KXUIIdAllFiltersCollapse), .title = "Collapse All Filters",
        .reaction = collapseAllFilters, .isPossible = hasFilterList},
    {COMMAND(KXUIIdAllFiltersExpand), .title = "Expand All Filters", .reaction = expandAllFilters,
        .isPossible = hasFilterList},
    {COMMAND(KXUIIdAllFiltersRemove), .title = "Delete All Filters", .reaction = removeAllFilters,
        .isPossible = hasFilters},
    {COMMAND(KXUIIdFilterEnable)},
    {COMMAND(KXUIIdFilterAdd)},
    {COMMAND(KXUIIdFilterReset), .reaction = resetFilter, .isPossible = canResetFilter},
    {COMMAND(KXUIIdFilterDelete)},
    {COMMAND(KXUIIdChangeFilterCatalogVisibility), .title = "Add Filter", .keys = {control('l')},
        .reaction = changeFilterCatalogVisibility, .isPossible = canAddFilters,
        .isOn = isFilterCatalogVisible, .currentTitle = filterCatalogTitle},
    {COMMAND(KXUIIdHideFilterCatalog), .reaction = hideFilterCatalog, .isPossible = always},
    {COMMAND(KXUIIdResetEffectParameter), .reaction = resetParameter},
    {COMMAND(KXUIIdChangeFilterTab), .reaction = changeFilterTab},
    {COMMAND(KXUIIdApplyPreset), .reaction = applyPreset},
    {COMMAND(KXUIIdApplyPresetGroup), .reaction = applyPresetGroup},
    {COMMAND(KXUIIdChangePresetAmount), .reaction = changePresetAmount},
    {COMMAND(KXUIIdResetPresetAmount), .reaction = resetPresetAmount},
});
