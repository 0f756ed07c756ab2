#include "filters/KXFilterMenuController.h"

#include "layers/KXLayerMenuController.h"
#include "menus/KXAppStyleMenuItem.h"
#include "reports/events.h"
#include "resources/KXSLocalization.h"
#include "tools/masks/maskMenus.h"

KXFilterMenuController::KXFilterMenuController(std::shared_ptr<KXFilterViewModel> viewModel)
    : m_viewModel(std::move(viewModel))
{
}

void KXFilterMenuController::showMenuOn(QWidget* view, const QMouseEvent* withEvent)
{
    const KXFilterModel& filter = *m_viewModel->model;
    if (m_viewModel->isMenuOpen() || !filter.layer() || !filter.mainModel())
        return; // a document may have closed just now
    m_menu = makeMenu();
    m_menu->closeCallback = [state = m_viewModel] { state->setMenuOpen(false); };
    m_viewModel->setMenuOpen(true);
    m_menu->show(view, withEvent);
}

std::shared_ptr<KXSuperMenu> KXFilterMenuController::makeMenu() const
{
    const auto filter = m_viewModel->model;
    auto menu = KXSuperMenu::menu(applicationToolBarStyle());
    menu->settings.senderPosition = 2;
    const auto add = [&](const char* title, void (KXFilterModel::*action)(), bool isEnabled) {
        const auto perform = [=, layer = filter->layer()](KXSuperMenuItem*) {
            if (filter->layer() == layer) // the row may show another filter by now
                (filter.get()->*action)();
        };
        auto* item = KXAppStyleMenuItem::itemWithTitle(localized(title), perform);
        item->setEnabled(isEnabled);
        menu->addItem(item);
    };
    add("Reset", &KXFilterModel::resetFilter, filter->canReset());
    if (filter->isDevelopFilter()) // every photograph has one, and nothing to mix it with
        return menu;
    add("Delete", &KXFilterModel::removeFilter, true);
    menu->addItem(KXSuperMenuItem::separatorItem());
    auto* blend = KXAppStyleMenuItem::itemWithTitle(localized("Blend"));
    blend->setSubmenu(makeBlendMenu());
    blend->setEnabled(filter->layerEnabled());
    menu->addItem(blend);
    menu->addItem(KXSuperMenuItem::separatorItem());
    auto* mask = KXAppStyleMenuItem::itemWithTitle(localized("Mask"));
    mask->setSubmenu(maskMenuForLayer(filter->mainModel(), filter->layer()));
    mask->setEnabled(filter->canDrawMask());
    menu->addItem(mask);
    menu->addItem(KXSuperMenuItem::separatorItem());
    add("Duplicate", &KXFilterModel::duplicateFilter, filter->canDuplicate());
    return menu;
}

std::shared_ptr<KXSuperMenu> KXFilterMenuController::makeBlendMenu() const
{
    const auto layer = m_viewModel->model->layer();
    const auto history = m_viewModel->model->mainModel()->pictureHistory();
    return KXLayerMenuController::blendModeMenuForLayer(layer, history, [=](const auto& mode) {
        KXEditImageScreenAction::filterBlendSelection(mode.name()).fire();
    });
}
