#include "keys/menuKeys.h"

#include "menus/KXSuperMenu.h"

#include <QMenu>
#include <QMenuBar>
#include <QPointer>

static QList<QPointer<KXSuperMenuItem>> itemsWithKey(
    const KXUnicodeValues& key, const QList<QAction*>& actions)
{
    QList<QPointer<KXSuperMenuItem>> items;
    for (QAction* action : actions) {
        if (const QMenu* menu = action->menu())
            items << itemsWithKey(key, menu->actions());
        auto* item = dynamic_cast<KXSuperMenuItem*>(action);
        if (item && item->keyEquivalent == key)
            items << item;
    }
    return items;
}

// Updates the item as if its menu opened. False when the menu doesn't offer it now.
static bool isOffered(const QPointer<KXSuperMenuItem>& item)
{
    const KXSuperMenu* menu = item ? item->parentMenu() : nullptr;
    if (const auto update = menu ? menu->menuNeedsUpdate : nullptr)
        update();
    if (!item || !item->parentMenu())
        return false;
    if (const auto validate = item->validate) {
        const bool isEnabled = validate(item);
        if (item)
            item->setEnabled(isEnabled);
    }
    return item && item->isVisible();
}

bool performKeyEquivalent(const QMenuBar* menuBar, const KXUnicodeValues& key)
{
    for (const auto& item : itemsWithKey(key, menuBar->actions())) {
        if (!isOffered(item))
            continue;
        const auto perform = item->action;
        if (item->canBeChosen() && perform)
            perform(item);
        return true;
    }
    return false;
}
