#include "commands/commands.h"

constexpr char16_t backspace = 127;

static const bool registered = registerCommands({
    {COMMAND(KXUIIdLayersMergeVisible), .title = "Merge All Visible Layers"},
    {COMMAND(KXUIIdLayersMergeAll), .title = "Merge All Layers"},
    {COMMAND(KXUIIdLayersChangeSelect)},
    {COMMAND(KXUIIdLayersCreateStampedLayer), .title = "Create New Stamped Layer"},
    {COMMAND(KXUIIdLayerDelete)},
    {COMMAND(KXUIIdLayerRasterize), .title = "Rasterize Layer"},
    {COMMAND(KXUIIdLayerDisable)},
    {COMMAND(KXUIIdBlendSubMenu)},
    {COMMAND(KXUIIdMaskSubbarMenu)},
    {COMMAND(KXUIIdMaskEnable), .title = "Enable Mask"},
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
