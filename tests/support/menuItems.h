#pragma once

#include "menus/KXSuperMenu.h"

#include <stdexcept>

inline KXSuperMenuItem* itemOf(KXSuperMenu& menu, const QString& title)
{
    for (KXSuperMenuItem* item : menu.itemArray())
        if (item->text() == title)
            return item;
    throw std::runtime_error("no item " + title.toStdString());
}
