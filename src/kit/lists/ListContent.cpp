/*
 * Presents a content widget to screen readers as a list and the views directly in it as items, and
 * puts views into the tab order. Qt asks makeInterface() for an interface when one is needed; it
 * chooses by the type of the object and of its parent. The items know nothing of selection
 * themselves: they ask the isSelected and select functions of the content, which its owner has to
 * set before a screen reader calls.
 */
#include "lists/ListContent.h"

#include "views/spokenDialog.h"

#include <QAccessibleWidget>

#include <array>

namespace {

bool isItem(const QObject* object) // a shadow or a focus ring is none
{
    const auto* view = qobject_cast<const QWidget*>(object);
    return view && !view->testAttribute(Qt::WA_TransparentForMouseEvents);
}

bool isVisibleItem(const QObject* object)
{
    return isItem(object) && !static_cast<const QWidget*>(object)->isHidden();
}

class SpokenList : public QAccessibleWidget {
public:
    explicit SpokenList(QWidget* content)
        : QAccessibleWidget(content, QAccessible::List)
    {
    }

    int childCount() const override { return int(items().size()); }

    QAccessibleInterface* child(int index) const override
    {
        return QAccessible::queryAccessibleInterface(items().value(index));
    }

    int indexOfChild(const QAccessibleInterface* child) const override
    {
        return int(items().indexOf(child->object()));
    }

private:
    // childCount(), child() and indexOfChild() all count by this list, so their indexes agree, and
    // hidden views shift the indexes of those behind them.
    QObjectList items() const
    {
        QObjectList found;
        std::ranges::copy_if(widget()->children(), std::back_inserter(found), isVisibleItem);
        return found;
    }
};

class SpokenItem : public QAccessibleWidget {
public:
    explicit SpokenItem(QWidget* item)
        : QAccessibleWidget(item, QAccessible::ListItem)
    {
    }

    QString text(QAccessible::Text kind) const override
    {
        return kind == QAccessible::Name ? spokenName(widget()) : QAccessibleWidget::text(kind);
    }

    QAccessible::State state() const override
    {
        QAccessible::State state = QAccessibleWidget::state();
        state.selectable = true;
        state.selected = content()->isSelected(widget());
        return state;
    }

    QStringList actionNames() const override { return {pressAction()}; }

    void doAction(const QString& name) override
    {
        if (name == pressAction())
            content()->select(widget());
    }

private:
    const ListContent* content() const
    {
        // Holds because makeInterface() makes a SpokenItem only for a view whose parent is a
        // ListContent.
        return static_cast<const ListContent*>(widget()->parentWidget());
    }
};

QAccessibleInterface* makeInterface(const QString&, QObject* object)
{
    if (auto* content = dynamic_cast<ListContent*>(object))
        return new SpokenList(content);
    if (object && dynamic_cast<ListContent*>(object->parent()) && isItem(object))
        return new SpokenItem(static_cast<QWidget*>(object));
    // Null leaves the object to the other factories and to Qt.
    return nullptr;
}

} // namespace

ListContent::ListContent()
{
    [[maybe_unused]] static const bool installed
        = (QAccessible::installFactory(makeInterface), true);
}

void ListContent::adopt(QWidget* item)
{
    // The new parent comes first, since Qt keeps an interface once it is made. With the old one
    // deleted, the next query runs makeInterface() again and finds the content as parent.
    item->setParent(this);

    // Screen readers may know it already, but not as an item.
    if (QAccessibleInterface* known = QAccessible::queryAccessibleInterface(item))
        QAccessible::deleteAccessibleInterface(QAccessible::uniqueId(known));
}

// setTabOrder() passes over views that take no focus, though focusable views may come into them
// later. So all three take the focus for a moment.
static void placeBehind(QWidget* previous, QWidget* view)
{
    const std::array views{previous, view, view->previousInFocusChain()};
    // All policies are read before the first one changes, because two of the three views may be
    // the same one.
    std::array<Qt::FocusPolicy, 3> policies;
    std::ranges::transform(views, policies.begin(), &QWidget::focusPolicy);
    for (QWidget* each : views)
        each->setFocusPolicy(Qt::TabFocus);
    QWidget::setTabOrder(previous, view);
    for (size_t i = 0; i < views.size(); ++i)
        views[i]->setFocusPolicy(policies[i]);
}

QWidget* placeInTabOrder(QWidget* previous, QWidget* view)
{
    QList<QWidget*> views = view->findChildren<QWidget*>();
    views.prepend(view);
    for (QWidget* next : views) {
        // Qt would put the proxy in the place of such a view, out of its own turn.
        if (next->focusProxy())
            continue;
        placeBehind(previous, next);
        previous = next;
    }
    return previous;
}
