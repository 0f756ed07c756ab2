#include "commands/commands.h"

#include "document/KXLyrDocument.h"

static KXUnicodeValues key(char16_t character) { return {character, 0}; }

static KXUnicodeValues shift(char16_t character) { return {character, 0x20000}; }

static KXUnicodeValues control(char16_t character) { return {character, 0x100000}; }

static KXUnicodeValues controlShift(char16_t character) { return {character, 0x120000}; }

constexpr char16_t enter = 3, carriageReturn = 13, escape = 27, backspace = 127;

// ---- what they do

using Reaction = decltype(Command::reaction);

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

enum Zoom { In, Out, OriginalSize, Fit };

static Reaction zoom(Zoom type)
{
    return [=](KXDocument& document, const QVariant&) { document.appState()->zoomWithType(type); };
}

static Reaction zoomTo(double percent)
{
    return [=](KXDocument& document, const QVariant&) {
        document.appState()->zoomWithPercent(percent);
    };
}

static void toggleZoom(KXDocument& document, const QVariant& object)
{
    (document.appState()->isFitToScreen ? zoomTo(100) : zoom(Fit))(document, object);
}

static Reaction quickCompare(bool isOn)
{
    return [=](KXDocument& document, const QVariant&) {
        document.appState()->setQuickCompareEnabled(isOn);
    };
}

static void toggleQuickCompare(KXDocument& document, const QVariant&)
{
    document.appState()->setQuickCompareEnabled(!document.appState()->isQuickCompareEnabled());
}

static void toggleCompare(KXDocument& document, const QVariant&)
{
    document.appState()->setCompareEnabled(!document.appState()->isCompareEnabled());
}

static bool canZoomIn(KXDocument& document) { return document.appState()->isZoomInAvailable; }

static bool canZoomOut(KXDocument& document) { return document.appState()->isZoomOutAvailable; }

#define NAMED(mark) mark, #mark

const std::vector<Command>& commands()
{
    static const std::vector<Command> table{
        {NAMED(KXUIIdNotFound)},
        {NAMED(KXUIIdSelectClone), {control('j')}},
        {NAMED(KXUIIdSelectTransform), {control('t')}},
        {NAMED(KXUIIdSelectErase), {control('e')}},
        {NAMED(KXUIIdSelectDenoise), {control('d')}},
        {NAMED(KXUIIdSelectGradient), {key('g')}},
        {NAMED(KXUIIdSelectRadial), {key('r')}},
        {NAMED(KXUIIdSelectBrush), {key('b')}},
        {NAMED(KXUIIdCrop)},
        {NAMED(KXUIIdCreateHDR), {}, createHDR},
        {NAMED(KXUIIdCancelHDR), {}, cancelHDR},
        {NAMED(KXUIIdHisto)},
        {NAMED(KXUIIdOpenDocument), {control('o')}},
        {NAMED(KXUIIdPresetsFolder)},
        {NAMED(KXUIIdWorkspacesFolder)},
        {NAMED(KXUIIdBatch), {control('b')}},
        {NAMED(KXUIIdShare)},
        {NAMED(KXUIIdZoomIn), {control('+'), control('=')}, zoom(In), canZoomIn},
        {NAMED(KXUIIdZoomOut), {control('-')}, zoom(Out), canZoomOut},
        {NAMED(KXUIIdZoomOriginalSize), {control('1')}, zoom(OriginalSize)},
        {NAMED(KXUIIdZoomFit), {control('0')}, zoom(Fit)},
        {NAMED(KXUIIdZoomPopup)},
        {NAMED(KXUIIdZoom25), {}, zoomTo(25)},
        {NAMED(KXUIIdZoom50), {}, zoomTo(50)},
        {NAMED(KXUIIdZoom100), {}, zoomTo(100)},
        {NAMED(KXUIIdZoom200), {}, zoomTo(200)},
        {NAMED(KXUIIdZoom300), {}, zoomTo(300)},
        {NAMED(KXUIIdZoom600), {}, zoomTo(600)},
        {NAMED(KXUIIdZoom1200), {}, zoomTo(1200)},
        {NAMED(KXUIIdZoomToggle), {}, toggleZoom},
        {NAMED(KXUIIdSingleViewMode)},
        {NAMED(KXUIIdQuickCompareKeyDown), {key('\\')}, quickCompare(true)},
        {NAMED(KXUIIdQuickCompareKeyUp), {}, quickCompare(false)},
        {NAMED(KXUIIdQuickCompare), {}, toggleQuickCompare},
        {NAMED(KXUIIdToggleCompare), {key(';')}, toggleCompare},
        {NAMED(KXUIIdUndo), {control('z')}},
        {NAMED(KXUIIdRedo), {controlShift('z')}},
        {NAMED(KXUIIdHistory)},
        {NAMED(KXUIIdHistorySelectLevel)},
        {NAMED(KXUIIdHistoryRefresh)},
        {NAMED(KXUIIdExportToImage)},
        {NAMED(KXUIIdTransformApply)},
        {NAMED(KXUIIdLayersVisible)},
        {NAMED(KXUIIdPresetsVisible)},
        {NAMED(KXUIIdAdjustersVisible)},
        {NAMED(KXUIIdAllFiltersReset)},
        {NAMED(KXUIIdAllFiltersCollapse)},
        {NAMED(KXUIIdAllFiltersExpand)},
        {NAMED(KXUIIdAllFiltersRemove)},
        {NAMED(KXUIIdFilterEnable)},
        {NAMED(KXUIIdFilterAdd)},
        {NAMED(KXUIIdFilterReset)},
        {NAMED(KXUIIdFilterDelete)},
        {NAMED(KXUIIdChangeFilterCatalogVisibility), {control('l')}},
        {NAMED(KXUIIdHideFilterCatalog)},
        {NAMED(KXUIIdPresetSelect)},
        {NAMED(KXUIIdLayersMergeVisible)},
        {NAMED(KXUIIdLayersMergeAll)},
        {NAMED(KXUIIdLayersChangeSelect)},
        {NAMED(KXUIIdLayersCreateStampedLayer)},
        {NAMED(KXUIIdLayerDelete)},
        {NAMED(KXUIIdLayerRasterize)},
        {NAMED(KXUIIdLayerDisable)},
        {NAMED(KXUIIdBlendSubMenu)},
        {NAMED(KXUIIdMaskSubbarMenu)},
        {NAMED(KXUIIdMaskEnable)},
        {NAMED(KXUIIdMaskShow)},
        {NAMED(KXUIIdMaskCreateLuminosity)},
        {NAMED(KXUIIdMaskClear), {control(backspace)}},
        {NAMED(KXUIIdMaskInvert), {control('i')}},
        {NAMED(KXUIIdMaskFill)},
        {NAMED(KXUIIdMaskCopy)},
        {NAMED(KXUIIdMaskPaste)},
        {NAMED(KXUIIdMaskDelete)},
        {NAMED(KXUIIdBrushSubbarMenu)},
        {NAMED(KXUIIdBrushContextMenu)},
        {NAMED(KXUIIdBrushSizeInc), {key(']')}},
        {NAMED(KXUIIdBrushSizeDec), {key('[')}},
        {NAMED(KXUIIdBrushSoftInc), {shift(']'), shift('}')}},
        {NAMED(KXUIIdBrushSoftDec), {shift('['), shift('{')}},
        {NAMED(KXUIIdBrushApply)},
        {NAMED(KXUIIdBrushSelectDraw)},
        {NAMED(KXUIIdBrushSelectErase)},
        {NAMED(KXUIIdBrushModeAndSelectErase)},
        {NAMED(KXUIIdBrushModeAndSelectDraw)},
        {NAMED(KXUIIdRadialInvert)},
        {NAMED(KXUIIdRadialApply)},
        {NAMED(KXUIIdGradientApply)},
        {NAMED(KXUIIdCropApply)},
        {NAMED(KXUIIdCloneApply)},
        {NAMED(KXUIIdEraseApply)},
        {NAMED(KXUIIdPenAdjustRadius)},
        {NAMED(KXUIIdPenAdjustOpacity)},
        {NAMED(KXUIIdEnterReaction), {key(enter), key(carriageReturn)}},
        {NAMED(KXUIIdEscReaction), {key(escape)}},
        {NAMED(KXUIIdBackspaceReaction), {key(backspace)}},
        {NAMED(KXUIIdChangeModeReaction)},
        {NAMED(KXUIIdDoneReaction)},
        {NAMED(KXUIIdResetReaction)},
        {NAMED(KXUIIdDodgeBurnLightenDarken), {key('x')}},
        {NAMED(KXUIIdSpecialFilterLensCorrection)},
        {NAMED(KXUIIdSpecialFilterTransform)},
        {NAMED(KXUIIdAddOriginalImageLayer)},
        {NAMED(KXUIIdAddBracketItemImageLayer)},
        {NAMED(KXUIIdMaskFeather)},
        {NAMED(KXUIIdMaskDensity)},
        {NAMED(KXUIIdToggleFullScreen)},
        {NAMED(KXUIIdToggleFullScreenPreview)},
        {NAMED(KXUIIdCropLeft)},
        {NAMED(KXUIIdCropRight)},
        {NAMED(KXUIIdCropUp)},
        {NAMED(KXUIIdCropDown)},
        {NAMED(KXUIIdCropRotate)},
        {NAMED(KXUIIdCropAspectRatio)},
        {NAMED(KXUIIdResetCropRotate)},
        {NAMED(KXUIIdAdjustCropSize)},
        {NAMED(KXUIIdResetCropSize)},
        {NAMED(KXUIIdChangeBrushState)},
        {NAMED(KXUIIdBrushReset)},
        {NAMED(KXUIIdChangeBrushSize)},
        {NAMED(KXUIIdChangeBrushOpacity)},
        {NAMED(KXUIIdChangeBrushSoftnes)},
        {NAMED(KXUIIdResetEffectParameter)},
        {NAMED(KXUIIdWindowOrderFront)},
        {NAMED(KXUIIdChangeRadialGradientSize)},
        {NAMED(KXUIIdChangeRadialGradientFeather)},
        {NAMED(KXUIIdChangeRadialGradientRotate)},
        {NAMED(KXUIIdChangeRadialGradientHeight)},
        {NAMED(KXUIIdChangeRadialGradientWidth)},
        {NAMED(KXUIIdRadialGradientMoveLeft)},
        {NAMED(KXUIIdRadialGradientMoveRight)},
        {NAMED(KXUIIdRadialGradientMoveUp)},
        {NAMED(KXUIIdRadialGradientMoveDown)},
        {NAMED(KXUIIdChangeGradientSize)},
        {NAMED(KXUIIdChangeGradientRotate)},
        {NAMED(KXUIIdGradientMoveLeft)},
        {NAMED(KXUIIdGradientMoveRight)},
        {NAMED(KXUIIdGradientMoveUp)},
        {NAMED(KXUIIdGradientMoveDown)},
        {NAMED(KXUIIdApplyPreset)},
        {NAMED(KXUIIdApplyPresetGroup)},
        {NAMED(KXUIIdChangePresetAmount)},
        {NAMED(KXUIIdResetPresetAmount)},
        {NAMED(KXUIIdChangeFilterTab)},
        {NAMED(KXUIIdPluginApply)},
        {NAMED(KXUIIdPluginCancel)},
    };
    return table;
}
