#pragma once

#include "controls/KXAbstractButton.h"
#include "document/KXDocument.h"
#include "menus/KXSuperMenu.h"

// The menu that chooses how a mask is drawn: with the brush, as a gradient or from the light of the
// picture. Without a layer it is for the one that is edited.
class KXBrushToolSelectionController {
public:
    static std::shared_ptr<KXSuperMenu> selectionControllerWithMainModel(
        const std::shared_ptr<KXDocument>& document, const std::shared_ptr<KXLayer>& forLayer = {});

    // Makes it the button that draws the mask of a layer or a filter, from its row. Where a tool
    // draws one already, that goes over to this layer, or ends if it is this one's.
    using Target = std::pair<std::shared_ptr<KXDocument>, std::shared_ptr<KXLayer>>;
    static void prepareBrushButton(KXAbstractButton* button, std::function<Target()> target);
};
