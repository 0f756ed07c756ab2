#include "menus/KXSuperMenuItem.h"

#include "menus/KXSuperMenu.h"
#include "menus/MenuStyle.h"

KXSuperMenuItem::KXSuperMenuItem(const QString& title, Action whenChosen)
    : QWidgetAction(nullptr)
    , action(std::move(whenChosen))
{
    setText(title);
    setCheckable(true);
    connect(this, &QAction::triggered, this, [this] {
        setChecked(!isChecked()); // Qt has turned it over, but only code sets a check mark
        if (KXSuperMenu* menu = parentMenu())
            menu->choose(this);
    });
}

KXSuperMenuItem::~KXSuperMenuItem() = default;

KXSuperMenuItem* KXSuperMenuItem::itemWithTitle(const QString& title, Action action)
{
    return new KXSuperMenuItem(title, std::move(action));
}

KXSuperMenuItem* KXSuperMenuItem::separatorItem()
{
    auto* item = new KXSuperMenuItem;
    item->m_isSeparator = true;
    item->setSeparator(true);
    return item;
}

void KXSuperMenuItem::setSubmenu(std::shared_ptr<KXSuperMenu> menu)
{
    setMenu(static_cast<QMenu*>(menu.get()));
    m_submenu = std::move(menu);
}

KXSuperMenu* KXSuperMenuItem::parentMenu() const { return dynamic_cast<KXSuperMenu*>(parent()); }

bool KXSuperMenuItem::isHeading() const
{
    return !m_isSeparator && !action && !highlightAction && !makeView && !m_submenu;
}

bool KXSuperMenuItem::canBeChosen() const
{
    return isEnabled() && !m_isSeparator && !m_submenu && (action || highlightAction);
}

void KXSuperMenuItem::prepare()
{
    const QPointer<KXSuperMenuItem> self(this);
    if (const auto isValid = validate) {
        const bool isNowEnabled = isValid(this);
        if (!self)
            return;
        setEnabled(isNowEnabled);
    }
    setSeparator(m_isSeparator || isHeading()); // pointer and arrow keys pass over it

    // Menus ask for the row of an item while it is added, which may have been too early.
    if (makeView && !rowView()) {
        const QList<QAction*> all = parentMenu()->actions();
        parentMenu()->insertAction(all.value(all.indexOf(this) + 1), this);
    }
}

QWidget* KXSuperMenuItem::createWidget(QWidget* parent)
{
    const auto make = makeView;
    QWidget* view = make ? make() : nullptr;
    if (!view)
        return nullptr;

    view->setParent(parent);
    view->setMinimumHeight(std::max(view->minimumHeight(), MenuStyle::kRowHeight));
    const QList<QWidget*> parts = view->findChildren<QWidget*>() << view;
    for (QWidget* part : parts) {
        part->setFocusPolicy(Qt::NoFocus); // else it would take the menu's arrow keys
        part->setMouseTracking(true); // else the menu doesn't learn that the pointer is there
    }
    return view;
}
