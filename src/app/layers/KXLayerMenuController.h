#pragma once

#include "commands/commandItems.h"
#include "document/KXDocument.h"

// The menus of layers, and of the filters in them. Their commands work on the layer that the menu
// was made for, whichever is active by then.
class KXLayerMenuController {
public:
    using Menu = std::shared_ptr<KXSuperMenu>;
    using Document = std::shared_ptr<KXDocument>;
    using Layer = std::shared_ptr<KXLayer>;

    // For a right click on these layers: on one alone, or on all that are chosen together.
    static Menu contextMenuForLayers(const Document& document, const std::vector<Layer>& layers);
    static Menu addLayerContextMenu(const Document& document); // new ones, with pictures
    static Menu layersMenu(const Document& document); // new ones, merging, the active layer
    static void fillLayersMenu(KXSuperMenu& menu, const MenuDocument& document); // with the same

    // All ways in which the layer may mix with what lies below it. The picture shows the one under
    // the pointer; without a choice the layer stays as it was, and so does the history.
    static Menu blendModeMenuForLayer(const Layer& layer,
        const std::shared_ptr<KXHistoryManager>& historyManager,
        std::function<void(const KXBlendMode& mode)> didChoose);
};
