#include "commands/commands.h"

#include "commands/editReactions.h"
#include "commands/notifications.h"
#include "commands/toolReactions.h"
#include "commands/viewReactions.h"
#include "document/KXDocumentController.h"
#include "document/KXLyrDocument.h"
#include "document/KXMode.h"
#include "hosts/KXSPluginModeManager.h"
#include "layers/ToolBrush.h"
#include "looks/KXPresetService.h"
#include "looks/KXWorkspaceService.h"
#include "resources/KXSLocalization.h"

static KXUnicodeValues key(char16_t character) { return {character, 0}; }

static KXUnicodeValues shift(char16_t character) { return {character, 0x20000}; }

static KXUnicodeValues control(char16_t character) { return {character, 0x100000}; }

static KXUnicodeValues controlShift(char16_t character) { return {character, 0x120000}; }

static KXUnicodeValues functionKey(int number)
{
    return {char16_t(firstFunctionKey + number - 1), 0x800000};
}

constexpr char16_t enter = 3, carriageReturn = 13, escape = 27, backspace = 127;

// ---- opening

static void createHDR(KXDocument& document, const QVariant& choice)
{
    if (auto* merged = dynamic_cast<KXLyrDocument*>(&document))
        merged->reactionKXUIIdCreateHDR(choice.toMap());
}

static void cancelHDR(KXDocument& document, const QVariant&)
{
    if (auto* merged = dynamic_cast<KXLyrDocument*>(&document))
        merged->reactionKXUIIdCancelHDR();
}

static void openDocument(KXDocument&, const QVariant&)
{
    KXDocumentController::sharedDocumentController()->openDocument();
}

static bool canOpenDocument(KXDocument&, const QVariant&)
{
    return KXDocumentController::sharedDocumentController()->canOpenDocument();
}

static void showPresetsFolder(KXDocument&, const QVariant&) { KXPresetService::showFolder(); }

static void showWorkspacesFolder(KXDocument&, const QVariant&) { KXWorkspaceService::showFolder(); }

static void exportToImage(KXDocument& document, const QVariant&) { document.exportToImage(); }

static bool canExportToImage(KXDocument& document, const QVariant&)
{
    return document.canExportToImage();
}

static void cancelPlugin(KXDocument& document, const QVariant&)
{
    const auto cancel = [] { KXSPluginModeManager::sharedManager().cancelEditImage(); };
    if (!document.hasChanges())
        return cancel();
    const KXAlert question{
        localized("KXCustKeyPluginAlertMessage"), {}, {localized("Yes"), localized("No")}};
    KXDialogs::shared().alert(
        question, document.appState()->currentWindow, [=](KXAlertAnswer answer) {
            if (answer.button == 0)
                cancel();
        });
}

// ---- conditions

static bool always(KXDocument&, const QVariant&) { return true; }

static std::function<bool(KXDocument&)> isMode(KXMode mode)
{
    return [=](KXDocument& document) { return document.appState()->isCurrentMode({mode}); };
}

static bool canCrop(KXDocument&, const QVariant&)
{
    return !KXSPluginModeManager::sharedManager().needsSameSize();
}

static bool canEditActiveLayer(KXDocument& document, const QVariant&)
{
    const auto processor = document.imageProcessor();
    return processor && processor->canEditLayer(processor->activeLayer());
}

// ---- the table

#define NAMED(mark) mark, #mark

const std::vector<Command>& commands()
{
    static const std::vector<Command> table{
        {NAMED(KXUIIdNotFound)},
        {NAMED(KXUIIdSelectClone), "Clone and Stamp", {control('j')}, {}, {}, isMode(KXModeClone)},
        {NAMED(KXUIIdSelectTransform), "Free Transform", {control('t')}, {}, {},
            isMode(KXModeTransform)},
        {NAMED(KXUIIdSelectErase), "Erase", {control('e')}, {}, {}, isMode(KXModeErase)},
        {NAMED(KXUIIdSelectDenoise), "Denoise", {control('d')}, {}, {}, isMode(KXModeDenoise)},
        {NAMED(KXUIIdSelectGradient), "Gradient", {key('g')}, {}, canEditActiveLayer,
            isMode(KXModeGradient)},
        {NAMED(KXUIIdSelectRadial), "Radial Gradient", {key('r')}, {}, canEditActiveLayer,
            isMode(KXModeRadial)},
        {NAMED(KXUIIdSelectBrush), "Brush", {key('b')}, {}, canEditActiveLayer,
            isMode(KXModeBrush)},
        {NAMED(KXUIIdCrop), "Crop", {key('c')}, {}, canCrop, isMode(KXModeCrop)},
        {NAMED(KXUIIdCreateHDR), nullptr, {}, createHDR},
        {NAMED(KXUIIdCancelHDR), nullptr, {}, cancelHDR},
        {NAMED(KXUIIdHisto)},
        {NAMED(KXUIIdOpenDocument), "Open Images...", {control('o')}, openDocument,
            canOpenDocument},
        {NAMED(KXUIIdPresetsFolder), "Show Looks Folder", {}, showPresetsFolder},
        {NAMED(KXUIIdWorkspacesFolder), "Show Workspaces Folder", {}, showWorkspacesFolder},
        {NAMED(KXUIIdBatch), "Batch Processing...", {control('b')}},
        {NAMED(KXUIIdShare), "Export and Share", {}, exportToImage, canExportToImage},
        {NAMED(KXUIIdZoomIn), "Zoom In", {control('+'), control('=')}, zoom(In), canZoomIn},
        {NAMED(KXUIIdZoomOut), "Zoom Out", {control('-')}, zoom(Out), canZoomOut},
        {NAMED(KXUIIdZoomOriginalSize), "Actual Size", {control('1')}, zoom(OriginalSize)},
        {NAMED(KXUIIdZoomFit), "Fit to Screen", {control('0')}, zoom(Fit)},
        {NAMED(KXUIIdZoomPopup)},
        {NAMED(KXUIIdZoom25), nullptr, {}, zoomTo(25)},
        {NAMED(KXUIIdZoom50), nullptr, {}, zoomTo(50)},
        {NAMED(KXUIIdZoom100), nullptr, {}, zoomTo(100)},
        {NAMED(KXUIIdZoom200), nullptr, {}, zoomTo(200)},
        {NAMED(KXUIIdZoom300), nullptr, {}, zoomTo(300)},
        {NAMED(KXUIIdZoom600), nullptr, {}, zoomTo(600)},
        {NAMED(KXUIIdZoom1200), nullptr, {}, zoomTo(1200)},
        {NAMED(KXUIIdZoomToggle), nullptr, {}, toggleZoom},
        {NAMED(KXUIIdSingleViewMode), "Open One Filter at a Time", {}, toggleSingleViewMode,
            hasFilterList, isSingleViewMode},
        {NAMED(KXUIIdQuickCompareKeyDown), nullptr, {key('\\')}, quickCompare(true)},
        {NAMED(KXUIIdQuickCompareKeyUp), nullptr, {}, quickCompare(false)},
        {NAMED(KXUIIdQuickCompare), "Quick Compare", {}, toggleQuickCompare, {}, isQuickComparing},
        {NAMED(KXUIIdToggleCompare), "Compare", {key(';')}, toggleCompare, {}, isComparing},
        {NAMED(KXUIIdUndo), "Undo", {control('z')}, undo, canUndo, {}, undoTitle},
        {NAMED(KXUIIdRedo), "Redo", {controlShift('z')}, redo, canRedo, {}, redoTitle},
        {NAMED(KXUIIdHistory), "History"},
        {NAMED(KXUIIdHistorySelectLevel)},
        {NAMED(KXUIIdHistoryRefresh)},
        {NAMED(KXUIIdExportToImage), "Export to Image...", {controlShift('e')}, exportToImage,
            canExportToImage},
        {NAMED(KXUIIdTransformApply), nullptr, {}, applyTool},
        {NAMED(KXUIIdLayersVisible)},
        {NAMED(KXUIIdPresetsVisible)},
        {NAMED(KXUIIdAdjustersVisible)},
        {NAMED(KXUIIdAllFiltersReset), "Reset All Filters", {}, resetAllFilters, hasFilters},
        {NAMED(KXUIIdAllFiltersCollapse), "Collapse All Filters", {}, collapseAllFilters,
            hasFilterList},
        {NAMED(KXUIIdAllFiltersExpand), "Expand All Filters", {}, expandAllFilters, hasFilterList},
        {NAMED(KXUIIdAllFiltersRemove), "Delete All Filters", {}, removeAllFilters, hasFilters},
        {NAMED(KXUIIdFilterEnable)},
        {NAMED(KXUIIdFilterAdd)},
        {NAMED(KXUIIdFilterReset), nullptr, {}, resetFilter, always},
        {NAMED(KXUIIdFilterDelete)},
        {NAMED(KXUIIdChangeFilterCatalogVisibility), nullptr, {control('l')}},
        {NAMED(KXUIIdHideFilterCatalog)},
        {NAMED(KXUIIdPresetSelect)},
        {NAMED(KXUIIdLayersMergeVisible), "Merge All Visible Layers"},
        {NAMED(KXUIIdLayersMergeAll), "Merge All Layers"},
        {NAMED(KXUIIdLayersChangeSelect)},
        {NAMED(KXUIIdLayersCreateStampedLayer), "Create New Stamped Layer"},
        {NAMED(KXUIIdLayerDelete)},
        {NAMED(KXUIIdLayerRasterize), "Rasterize Layer"},
        {NAMED(KXUIIdLayerDisable)},
        {NAMED(KXUIIdBlendSubMenu)},
        {NAMED(KXUIIdMaskSubbarMenu)},
        {NAMED(KXUIIdMaskEnable), "Enable Mask"},
        {NAMED(KXUIIdMaskShow), "Show Mask"},
        {NAMED(KXUIIdMaskCreateLuminosity), "Create Luminosity Mask"},
        {NAMED(KXUIIdMaskClear), "Clear", {control(backspace)}},
        {NAMED(KXUIIdMaskInvert), "Invert", {control('i')}},
        {NAMED(KXUIIdMaskFill), "Fill"},
        {NAMED(KXUIIdMaskCopy), "Copy"},
        {NAMED(KXUIIdMaskPaste), "Paste"},
        {NAMED(KXUIIdMaskDelete), "Delete"},
        {NAMED(KXUIIdBrushSubbarMenu)},
        {NAMED(KXUIIdBrushContextMenu)},
        {NAMED(KXUIIdBrushSizeInc), nullptr, {key(']')}, brushSize(1),
            canChangeBrush(&ToolBrush::isBrushRadiusMax)},
        {NAMED(KXUIIdBrushSizeDec), nullptr, {key('[')}, brushSize(-1),
            canChangeBrush(&ToolBrush::isBrushRadiusMin)},
        {NAMED(KXUIIdBrushSoftInc), nullptr, {shift(']'), shift('}')}, brushSoftness(1),
            canChangeBrush(&ToolBrush::isSoftnessMax)},
        {NAMED(KXUIIdBrushSoftDec), nullptr, {shift('['), shift('{')}, brushSoftness(-1),
            canChangeBrush(&ToolBrush::isSoftnessMin)},
        {NAMED(KXUIIdBrushApply), nullptr, {}, applyBrush},
        {NAMED(KXUIIdBrushSelectDraw), nullptr, {}, brushState(0)},
        {NAMED(KXUIIdBrushSelectErase), nullptr, {}, brushState(1)},
        {NAMED(KXUIIdBrushModeAndSelectErase)},
        {NAMED(KXUIIdBrushModeAndSelectDraw)},
        {NAMED(KXUIIdRadialInvert), nullptr, {}, radialInvert},
        {NAMED(KXUIIdRadialApply), nullptr, {}, applyTool},
        {NAMED(KXUIIdGradientApply), nullptr, {}, applyTool},
        {NAMED(KXUIIdCropApply), nullptr, {}, applyTool},
        {NAMED(KXUIIdCloneApply), nullptr, {}, applyTool},
        {NAMED(KXUIIdEraseApply), nullptr, {}, applyTool},
        {NAMED(KXUIIdPenAdjustRadius), "Radius"},
        {NAMED(KXUIIdPenAdjustOpacity), "Opacity"},
        {NAMED(KXUIIdEnterReaction), nullptr, {key(enter), key(carriageReturn)}, enterReaction,
            isToolInUse},
        {NAMED(KXUIIdEscReaction), nullptr, {key(escape)}, escReaction, isToolInUse},
        {NAMED(KXUIIdBackspaceReaction), nullptr, {key(backspace)}, backspaceReaction},
        {NAMED(KXUIIdChangeModeReaction)},
        {NAMED(KXUIIdDoneReaction), nullptr, {}, doneReaction},
        {NAMED(KXUIIdResetReaction), nullptr, {}, resetReaction},
        {NAMED(KXUIIdDodgeBurnLightenDarken), nullptr, {key('x')}, dodgeBurnLightenDarken},
        {NAMED(KXUIIdSpecialFilterLensCorrection), "Lens Correction"},
        {NAMED(KXUIIdSpecialFilterTransform), "Transform"},
        {NAMED(KXUIIdAddOriginalImageLayer), "Add New Original Image Layer", {},
            addOriginalImageLayer, canAddLayer},
        {NAMED(KXUIIdAddBracketItemImageLayer), nullptr, {}, addBracketItemImageLayer, canAddLayer},
        {NAMED(KXUIIdMaskFeather)},
        {NAMED(KXUIIdMaskDensity)},
        {NAMED(KXUIIdToggleFullScreen), "Toggle Full Screen", {functionKey(11)}, toggleFullScreen,
            always},
        {NAMED(KXUIIdToggleFullScreenPreview), "Toggle Full Screen Preview", {key('f')},
            toggleFullScreenPreview, always},
        {NAMED(KXUIIdCropLeft), nullptr, {}, cropRect(-1, 0, 0, 0)},
        {NAMED(KXUIIdCropRight), nullptr, {}, cropRect(1, 0, 0, 0)},
        {NAMED(KXUIIdCropUp), nullptr, {}, cropRect(0, 1, 0, 0)},
        {NAMED(KXUIIdCropDown), nullptr, {}, cropRect(0, -1, 0, 0)},
        {NAMED(KXUIIdCropRotate), nullptr, {}, cropRotate},
        {NAMED(KXUIIdCropAspectRatio), nullptr, {}, cropAspectRatio},
        {NAMED(KXUIIdResetCropRotate), nullptr, {}, resetCropRotate},
        {NAMED(KXUIIdAdjustCropSize), nullptr, {}, cropRect(-1, -1, 2, 2)},
        {NAMED(KXUIIdResetCropSize), nullptr, {}, resetCropSize},
        {NAMED(KXUIIdChangeBrushState), nullptr, {}, changeBrushState},
        {NAMED(KXUIIdBrushReset), nullptr, {}, resetBrush},
        {NAMED(KXUIIdChangeBrushSize), nullptr, {}, brushSize(1)},
        {NAMED(KXUIIdChangeBrushOpacity), nullptr, {}, changeBrushOpacity},
        {NAMED(KXUIIdChangeBrushSoftnes), nullptr, {}, brushSoftness(1)},
        {NAMED(KXUIIdResetEffectParameter), nullptr, {}, resetParameter},
        {NAMED(KXUIIdWindowOrderFront), nullptr, {}, windowOrderFront},
        {NAMED(KXUIIdChangeRadialGradientSize), nullptr, {},
            gradientStep(kKXChangeRadialGradientSize)},
        {NAMED(KXUIIdChangeRadialGradientFeather), nullptr, {},
            gradientStep(kKXChangeRadialGradientFeather)},
        {NAMED(KXUIIdChangeRadialGradientRotate), nullptr, {},
            gradientStep(kKXChangeRadialGradientRotate)},
        {NAMED(KXUIIdChangeRadialGradientHeight), nullptr, {},
            gradientStep(kKXChangeRadialGradientHeight)},
        {NAMED(KXUIIdChangeRadialGradientWidth), nullptr, {},
            gradientStep(kKXChangeRadialGradientWidth)},
        {NAMED(KXUIIdRadialGradientMoveLeft), nullptr, {},
            gradientMove(kKXRadialGradientMoveMask, 1, 0)},
        {NAMED(KXUIIdRadialGradientMoveRight), nullptr, {},
            gradientMove(kKXRadialGradientMoveMask, -1, 0)},
        {NAMED(KXUIIdRadialGradientMoveUp), nullptr, {},
            gradientMove(kKXRadialGradientMoveMask, 0, -1)},
        {NAMED(KXUIIdRadialGradientMoveDown), nullptr, {},
            gradientMove(kKXRadialGradientMoveMask, 0, 1)},
        {NAMED(KXUIIdChangeGradientSize), nullptr, {}, gradientStep(kKXChangeGradientSize)},
        {NAMED(KXUIIdChangeGradientRotate), nullptr, {}, gradientStep(kKXChangeGradientRotate)},
        {NAMED(KXUIIdGradientMoveLeft), nullptr, {}, gradientMove(kKXGradientMoveMask, 1, 0)},
        {NAMED(KXUIIdGradientMoveRight), nullptr, {}, gradientMove(kKXGradientMoveMask, -1, 0)},
        {NAMED(KXUIIdGradientMoveUp), nullptr, {}, gradientMove(kKXGradientMoveMask, 0, -1)},
        {NAMED(KXUIIdGradientMoveDown), nullptr, {}, gradientMove(kKXGradientMoveMask, 0, 1)},
        {NAMED(KXUIIdApplyPreset), nullptr, {}, applyPreset},
        {NAMED(KXUIIdApplyPresetGroup), nullptr, {}, applyPresetGroup},
        {NAMED(KXUIIdChangePresetAmount), nullptr, {}, changePresetAmount},
        {NAMED(KXUIIdResetPresetAmount), nullptr, {}, resetPresetAmount},
        {NAMED(KXUIIdChangeFilterTab), nullptr, {}, changeFilterTab},
        {NAMED(KXUIIdPluginApply), "Apply"},
        {NAMED(KXUIIdPluginCancel), "Cancel", {}, cancelPlugin},
    };
    return table;
}

const Command& commandWithMark(qint64 mark)
{
    const auto found = std::ranges::find(commands(), mark, &Command::mark);
    return found == commands().end() ? commands().front() : *found;
}
