#pragma once

#include "controls/KXButton.h"
#include "menus/KXSuperMenu.h"

// A button with a title that opens a menu below it, and is pushed meanwhile. The menu is made anew
// each time, so that it tells what is now.
class MenuButton : public KXButton {
public:
    explicit MenuButton(QWidget* parent = nullptr);

    std::function<std::shared_ptr<KXSuperMenu>()> makeMenu;
    KXSuperMenu* menu() const { return m_menu.get(); } // the last one

private:
    void openMenu();

    std::shared_ptr<KXSuperMenu> m_menu;
};
