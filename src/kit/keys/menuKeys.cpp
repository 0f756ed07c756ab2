#include "keys/menuKeys.h"

#include "menus/KXSuperMenuItem.h"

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

bool performKeyEquivalent(const QMenuBar* menuBar, const KXUnicodeValues& key)
{
    for (const auto& item : itemsWithKey(key, menuBar->actions())) {
        if (const auto validate = item ? item->validate : nullptr)
            item->setEnabled(validate(item));
        if (!item || !item->isVisible())
            continue;
        const auto perform = item->action;
        if (item->canBeChosen() && perform)
            perform(item);
        return true;
    }
    return false;
}
