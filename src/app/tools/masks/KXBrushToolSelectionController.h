#pragma once

#include "document/KXDocument.h"
#include "menus/KXSuperMenu.h"

// The menu that chooses how a mask is drawn: with the brush, as a gradient or from the light of the
// picture. Without a layer it is for the one that is edited.
class KXBrushToolSelectionController {
public:
    static std::shared_ptr<KXSuperMenu> selectionControllerWithMainModel(
        const std::shared_ptr<KXDocument>& document, const std::shared_ptr<KXLayer>& forLayer = {});
};
