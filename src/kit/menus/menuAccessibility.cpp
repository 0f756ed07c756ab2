/*
 * Presents the menus to screen readers as a tree. Qt hands an object to the installed factory,
 * which wraps a menu in an AccessibleMenu and an item in an AccessibleItem; these reach each other
 * by asking Qt for the interface of the related object. Neither keeps a copy of titles, states or
 * rows, so answers follow the menu as it is. Qt keeps the interface it has once made for an
 * object, so the factory should be installed before menus are first asked for theirs.
 */
#include "menus/menuAccessibility.h"

#include "menus/KXSuperMenu.h"
#include "menus/keyText.h"

#include <QAccessibleWidget>

namespace {

class AccessibleItem : public QAccessibleObject, public QAccessibleActionInterface {
public:
    explicit AccessibleItem(KXSuperMenuItem* item)
        : QAccessibleObject(item)
    {
    }
    void* interface_cast(QAccessible::InterfaceType type) override
    {
        // The cast matters: the action part lies at another address than the object itself, and
        // the caller takes the pointer for exactly that part.
        return type == QAccessible::ActionInterface ? static_cast<QAccessibleActionInterface*>(this)
                                                    : nullptr;
    }

    QAccessibleInterface* parent() const override
    {
        return QAccessible::queryAccessibleInterface(item()->parentMenu());
    }
    // The submenu, if there is one, is the only child.
    int childCount() const override { return item()->menu() ? 1 : 0; }
    QAccessibleInterface* child(int) const override
    {
        return QAccessible::queryAccessibleInterface(item()->menu());
    }
    int indexOfChild(const QAccessibleInterface* child) const override
    {
        return child && child->object() == item()->menu() ? 0 : -1;
    }

    QString text(QAccessible::Text kind) const override
    {
        return kind == QAccessible::Name       ? item()->text()
            : kind == QAccessible::Accelerator ? textOfKey(item()->keyEquivalent)
                                               : QString();
    }
    QAccessible::Role role() const override
    {
        // A heading is a separator with a title. As static text it gets read, but isn't offered as
        // a command.
        return !item()->isSeparator()  ? QAccessible::MenuItem
            : item()->text().isEmpty() ? QAccessible::Separator
                                       : QAccessible::StaticText;
    }
    QAccessible::State state() const override
    {
        const KXSuperMenu* menu = item()->parentMenu();
        QAccessible::State state;
        state.disabled = !item()->isEnabled();
        state.invisible = !item()->isVisible() || !menu || !menu->isVisible();
        state.checked = item()->isChecked();
        state.checkable = state.checked; // else every command would read "not checked"
        state.hasPopup = item()->menu() != nullptr;
        state.focusable = item()->canBeChosen() || item()->menu();
        state.focused = menu && menu->activeAction() == item();
        return state;
    }
    QRect rect() const override
    {
        const KXSuperMenu* menu = item()->parentMenu();
        const QRect row = menu ? menu->actionGeometry(item()) : QRect();
        // actionGeometry counts from the corner of the menu, while accessibility wants places on
        // the screen.
        return menu ? QRect(menu->mapToGlobal(row.topLeft()), row.size()) : row;
    }

    QStringList actionNames() const override
    {
        return item()->menu()       ? QStringList(showMenuAction())
            : item()->canBeChosen() ? QStringList(pressAction())
                                    : QStringList();
    }
    void doAction(const QString& name) override
    {
        // Names not on offer at the moment end here, so choose isn't reached for a heading or a
        // disabled item.
        if (!actionNames().contains(name))
            return;
        // Making the item active opens its submenu, as moving the highlight there would.
        if (item()->menu())
            item()->parentMenu()->setActiveAction(item());
        else
            item()->parentMenu()->choose(item());
    }
    QStringList keyBindingsForAction(const QString&) const override
    {
        return {textOfKey(item()->keyEquivalent)};
    }

private:
    KXSuperMenuItem* item() const { return static_cast<KXSuperMenuItem*>(object()); }
};

// Its children are its items, or the views in the rows of items that have one.
class AccessibleMenu : public QAccessibleWidget {
public:
    explicit AccessibleMenu(KXSuperMenu* menu)
        : QAccessibleWidget(menu, QAccessible::PopupMenu)
    {
    }
    int childCount() const override { return int(objects().size()); }
    QAccessibleInterface* child(int index) const override
    {
        return QAccessible::queryAccessibleInterface(objects().value(index));
    }
    int indexOfChild(const QAccessibleInterface* child) const override
    {
        return child ? int(objects().indexOf(child->object())) : -1;
    }
    QAccessibleInterface* childAt(int x, int y) const override
    {
        // The place of an action is used as an index into objects(), so itemArray has to keep the
        // order and number of the actions. Where no row lies, the index is -1 and the result is
        // null.
        const auto* menu = static_cast<QMenu*>(widget());
        return child(
            int(menu->actions().indexOf(menu->actionAt(menu->mapFromGlobal(QPoint(x, y))))));
    }

private:
    // Built anew for each question, so an index holds only until the items change.
    QList<QObject*> objects() const
    {
        QList<QObject*> all;
        for (KXSuperMenuItem* item : static_cast<KXSuperMenu*>(widget())->itemArray()) {
            QWidget* view = item->rowView();
            all << (view ? static_cast<QObject*>(view) : item);
        }
        return all;
    }
};

}

static QAccessibleInterface* accessibleMenu(const QString&, QObject* object)
{
    if (auto* menu = dynamic_cast<KXSuperMenu*>(object))
        return new AccessibleMenu(menu);
    auto* item = dynamic_cast<KXSuperMenuItem*>(object);
    // Null leaves other objects to the remaining factories and Qt's own.
    return item ? new AccessibleItem(item) : nullptr;
}

void makeMenusAccessible()
{
    // The static makes further calls do nothing. The comma gives it a value, as installFactory
    // returns none.
    static const bool once = (QAccessible::installFactory(accessibleMenu), true);
    Q_UNUSED(once);
}
