#include "tools/masks/maskCommands.h"

#include "layers/KXMask.h"
#include "layers/maskClipboard.h"
#include "resources/KXSLocalization.h"
#include "tools/masks/KXBrushSettings.h"

constexpr char16_t backspace = 127;

std::shared_ptr<KXLayer> layerOfMask(const KXDocument& document, const QVariant& object)
{
    const auto processor = document.imageProcessor();
    if (!processor)
        return nullptr;
    auto layer = object.value<KXLayer::Ref>();
    if (!layer)
        layer = processor->editedLayer() ? processor->editedLayer() : processor->activeLayer();
    return processor->canEditLayer(layer) && layer->owner() ? layer : nullptr;
}

bool canHaveMask(KXDocument& document, const QVariant& layer)
{
    return layerOfMask(document, layer) != nullptr;
}

void editMaskOf(const KXLayer::Ref& layer, KXImageProcessor& processor)
{
    processor.setActiveLayer(layer);
    processor.setEditedLayer(layer);
}

static bool hasMask(KXDocument& document, const QVariant& object)
{
    const auto layer = layerOfMask(document, object);
    return layer && layer->hasMask();
}

// ---- what changes it

// What is being drawn becomes a step before, so that Undo leads back to it.
static Reaction changeMask(void (*change)(KXLayer& layer))
{
    return [=](KXDocument& document, const QVariant& object) {
        const auto layer = layerOfMask(document, object);
        layer->mask()->finishDrawing();
        change(*layer);
    };
}

static void clearMask(KXLayer& layer) { layer.mask()->clearMask(); }

static void fillMask(KXLayer& layer) { layer.mask()->fillMask(); }

static void deleteMask(KXLayer& layer) { layer.applyMask(nullptr); }

static bool canFillMask(KXDocument& document, const QVariant& object)
{
    const auto layer = layerOfMask(document, object);
    return layer && !(layer->hasMask() && layer->mask()->state()->pixels.isWhite());
}

static bool canPaste(KXDocument& document, const QVariant& object)
{
    return canHaveMask(document, object) && canPasteMask();
}

// A gradient stays open, to be drawn on the other way round.
static void invertMask(KXDocument& document, const QVariant& object)
{
    layerOfMask(document, object)->mask()->invertMask();
}

static void switchMask(KXDocument& document, const QVariant& object)
{
    const auto layer = layerOfMask(document, object);
    layer->setMaskEnabled(!layer->maskEnabled());
}

static QString titleOfSwitch(KXDocument& document, const QVariant& object)
{
    const bool isOn = hasMask(document, object) && layerOfMask(document, object)->maskEnabled();
    return localized(isOn ? "Disable Mask" : "Enable Mask");
}

// ---- what leaves it as it is

static void copy(KXDocument& document, const QVariant& object)
{
    copyMask(*layerOfMask(document, object));
}

static void showOrHideMask(KXDocument& document, const QVariant&)
{
    auto& brush = *document.appState()->settings<KXBrushSettings>();
    brush.setShowMask(!brush.showMask());
}

// Only the mask that is drawn on can be seen.
static bool canShowMask(KXDocument& document, const QVariant& object)
{
    const auto layer = layerOfMask(document, object);
    return layer && layer == document.imageProcessor()->editedLayer();
}

static QString titleOfShow(KXDocument& document, const QVariant&)
{
    const bool isShown = document.appState()->settings<KXBrushSettings>()->showMask();
    return localized(isShown ? "Hide Mask" : "Show Mask");
}

static const bool registered = registerCommands({
    {COMMAND(KXUIIdMaskEnable), .title = "Enable Mask", .reaction = switchMask,
        .isPossible = hasMask, .currentTitle = titleOfSwitch},
    {COMMAND(KXUIIdMaskShow), .title = "Show Mask", .keys = {key('/'), shift('/')},
        .reaction = showOrHideMask, .isPossible = canShowMask, .currentTitle = titleOfShow},
    {COMMAND(KXUIIdMaskClear), .title = "Clear", .keys = {control(backspace)},
        .reaction = changeMask(clearMask), .isPossible = hasMask},
    {COMMAND(KXUIIdMaskInvert), .title = "Invert", .keys = {control('i')}, .reaction = invertMask,
        .isPossible = canHaveMask, .hint = addLayerFirst},
    {COMMAND(KXUIIdMaskFill), .title = "Fill", .reaction = changeMask(fillMask),
        .isPossible = canFillMask},
    {COMMAND(KXUIIdMaskCopy), .title = "Copy", .reaction = copy, .isPossible = hasMask},
    {COMMAND(KXUIIdMaskPaste), .title = "Paste", .reaction = changeMask(pasteMask),
        .isPossible = canPaste},
    {COMMAND(KXUIIdMaskDelete), .title = "Delete", .reaction = changeMask(deleteMask),
        .isPossible = hasMask},
    {COMMAND(KXUIIdMaskFeather)}, // a slider
    {COMMAND(KXUIIdMaskDensity)}, // likewise
});
