#pragma once

#include "filters/KXFilterViewModel.h"
#include "menus/KXSuperMenu.h"

// The menu of a filter: reset it, remove it, mix it in another way, change its mask,
// make a second one.
class KXFilterMenuController {
public:
    explicit KXFilterMenuController(std::shared_ptr<KXFilterViewModel> viewModel);

    // Below the view, or at the pointer of an event. Nothing while it is open.
    void showMenuOn(QWidget* view, const QMouseEvent* withEvent = nullptr);
    std::shared_ptr<KXSuperMenu> menu() const { return m_menu; } // the last one

private:
    std::shared_ptr<KXSuperMenu> makeMenu() const;
    std::shared_ptr<KXSuperMenu> makeBlendMenu() const;

    std::shared_ptr<KXFilterViewModel> m_viewModel;
    std::shared_ptr<KXSuperMenu> m_menu;
};
