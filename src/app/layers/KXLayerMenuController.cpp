#include "layers/KXLayerMenuController.h"

#include "menus/KXAppStyleMenuItem.h"
#include "resources/KXSLocalization.h"

using Menu = KXLayerMenuController::Menu;

Menu KXLayerMenuController::contextMenuForLayers(const Document&, const std::vector<Layer>&)
{
    return KXSuperMenu::menu(applicationToolBarStyle());
}

Menu KXLayerMenuController::addLayerContextMenu(const Document&)
{
    return KXSuperMenu::menu(applicationToolBarStyle());
}

Menu KXLayerMenuController::layersMenu(const Document&)
{
    return KXSuperMenu::menu(applicationToolBarStyle());
}

Menu KXLayerMenuController::blendModeMenuForLayer(const Layer& layer,
    const std::shared_ptr<KXHistoryManager>& historyManager,
    std::function<void(const KXBlendMode& mode)> didChoose)
{
    auto menu = KXSuperMenu::menu(applicationToolBarStyle());
    menu->settings.senderPosition = 2;
    menu->settings.applyOnMouseOver = true;
    for (const std::optional<KXBlendMode>& mode : KXBlendMode::blendModeInstances()) {
        if (!mode) {
            menu->addItem(KXSuperMenuItem::separatorItem());
            continue;
        }
        auto* item = KXAppStyleMenuItem::itemWithTitle(localized(mode->name()));
        item->highlightAction = [=](KXSuperMenuItem*) { layer->setBlendMode(*mode); };
        item->action = [=](KXSuperMenuItem*) {
            layer->setBlendMode(*mode);
            didChoose(*mode);
        };
        item->setChecked(layer->blendMode() == *mode);
        menu->addItem(item);
    }
    menu->showCallback = [historyManager] { historyManager->startTemporaryHistoryMode(); };
    menu->applyCallback = [historyManager] { historyManager->applyTemporaryHistory(); };
    menu->closeCallback = [historyManager] { historyManager->cancelTemporaryHistory(); };
    return menu;
}
