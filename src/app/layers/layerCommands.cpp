#include "commands/commands.h"

static const bool registered = registerCommands({
    {COMMAND(KXUIIdLayersMergeVisible), .title = "Merge All Visible Layers"},
    {COMMAND(KXUIIdLayersMergeAll), .title = "Merge All Layers"},
    {COMMAND(KXUIIdLayersChangeSelect)},
    {COMMAND(KXUIIdLayersCreateStampedLayer), .title = "Create New Stamped Layer"},
    {COMMAND(KXUIIdLayerDelete)},
    {COMMAND(KXUIIdLayerRasterize), .title = "Rasterize Layer"},
    {COMMAND(KXUIIdLayerDisable)},
    {COMMAND(KXUIIdBlendSubMenu)},
});
