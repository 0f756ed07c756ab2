#pragma once

#include "history/KXHistoryManager.h"
#include "layers/KXLayer.h"
#include "menus/KXSuperMenu.h"

// The menus of layers, and of the filters in them.
class KXLayerMenuController {
public:
    // All ways in which the layer may mix with what lies below it. The picture shows the one under
    // the pointer; without a choice the layer stays as it was, and so does the history.
    static std::shared_ptr<KXSuperMenu> blendModeMenuForLayer(const std::shared_ptr<KXLayer>& layer,
        const std::shared_ptr<KXHistoryManager>& historyManager,
        std::function<void(const KXBlendMode& mode)> didChoose);
};
