#include "commands/commands.h"
#include "document/KXDocument.h"
#include "resources/KXSLocalization.h"

constexpr char16_t backspace = 127;

// The layer that comes with a command, else the one whose mask is edited, else the active one.
static std::shared_ptr<KXLayer> layerOfMask(const KXDocument& document, const QVariant& layer)
{
    const auto processor = document.imageProcessor();
    if (const auto given = layer.value<std::shared_ptr<KXLayer>>(); given || !processor)
        return given;
    return processor->editedLayer() ? processor->editedLayer() : processor->activeLayer();
}

static bool hasMask(KXDocument& document, const QVariant& layer)
{
    const auto masked = layerOfMask(document, layer);
    return masked && masked->hasMask();
}

static void switchMask(KXDocument& document, const QVariant& layer)
{
    const auto masked = layerOfMask(document, layer);
    masked->setMaskEnabled(!masked->maskEnabled());
}

static QString titleOfSwitch(KXDocument& document, const QVariant& layer)
{
    const bool isOn = hasMask(document, layer) && layerOfMask(document, layer)->maskEnabled();
    return localized(isOn ? "Disable Mask" : "Enable Mask");
}

static const bool registered = registerCommands({
    {COMMAND(KXUIIdMaskSubbarMenu)},
    {COMMAND(KXUIIdMaskEnable), .title = "Enable Mask", .reaction = switchMask,
        .isPossible = hasMask, .currentTitle = titleOfSwitch},
    {COMMAND(KXUIIdMaskShow), .title = "Show Mask"},
    {COMMAND(KXUIIdMaskCreateLuminosity), .title = "Create Luminosity Mask"},
    {COMMAND(KXUIIdMaskClear), .title = "Clear", .keys = {control(backspace)}},
    {COMMAND(KXUIIdMaskInvert), .title = "Invert", .keys = {control('i')}},
    {COMMAND(KXUIIdMaskFill), .title = "Fill"},
    {COMMAND(KXUIIdMaskCopy), .title = "Copy"},
    {COMMAND(KXUIIdMaskPaste), .title = "Paste"},
    {COMMAND(KXUIIdMaskDelete), .title = "Delete"},
    {COMMAND(KXUIIdMaskFeather)},
    {COMMAND(KXUIIdMaskDensity)},
});
