#include "hosts/KXSPluginModeManager.h"
#include "tables/ToolKind.h"
#include "tools/touchControls.h"

// The hand is in use where no other tool is. It works by itself, see canvas/HandTool.h.

static TouchItem panel(const char* title, const char* picture,
    bool (KXAppStateService::*isVisible)() const, void (KXAppStateService::*show)(bool, bool))
{
    return touch::button(
        title, picture,
        [=](KXDocument& document) {
            KXAppStateService& state = *document.appState();
            (state.*show)(!(state.*isVisible)(), true);
        },
        [=](KXDocument& document) { return (*document.appState().*isVisible)(); });
}

static std::vector<TouchItem> touchItems()
{
    using State = KXAppStateService;
    std::vector<TouchItem> items{touch::held("Original", "quick_compare_icon",
                                     KXUIIdQuickCompareKeyDown, KXUIIdQuickCompareKeyUp),
        touch::command("Compare", "tb_compare_icon", KXUIIdToggleCompare), touch::gap(),
        panel("Looks", "preset_icon", &State::isPresetsVisible, &State::setPresetsVisible),
        panel("Filters", "filters_icon", &State::isAdjustersVisible, &State::setAdjustersVisible),
        touch::gap(), touch::command("Undo", "tb_undo_icon", KXUIIdUndo)};
    if (!KXSPluginModeManager::sharedManager().isPluginMode())
        items.push_back(touch::command("Crop", "tb_crop_icon", KXUIIdCrop));
    return items;
}

static const bool registered = registerTool({
    .mode = KXModeHand,
    .command = {.title = "Hand"},
    .picture = "hand",
    .touchItems = touchItems,
});
