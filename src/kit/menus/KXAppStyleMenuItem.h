#pragma once

#include "menus/KXSuperMenuItem.h"
#include "menus/styles.h"

// An item that keeps the application's style in any menu.
class KXAppStyleMenuItem : public KXSuperMenuItem {
public:
    explicit KXAppStyleMenuItem(const QString& title = {}, Action whenChosen = {})
        : KXSuperMenuItem(title, std::move(whenChosen))
    {
        settings = itemApplicationStyle();
    }
    static KXAppStyleMenuItem* itemWithTitle(const QString& title, Action action = {})
    {
        return new KXAppStyleMenuItem(title, std::move(action));
    }
};
