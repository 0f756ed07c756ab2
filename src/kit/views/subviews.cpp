/*
 * Places views inside others and keeps them at full size, either by a layout with a single cell or
 * by an event filter on the parent. The same filter keeps a shield over views whose clicks are
 * turned off. The helper objects are children of the view they serve and go with it.
 */
#include "views/subviews.h"

#include <QCursor>
#include <QEvent>
#include <QGridLayout>
#include <QScrollArea>
#include <QScrollBar>

namespace {

class PileLayout : public QGridLayout { // all views in its one cell
public:
    explicit PileLayout(QWidget* container)
        : QGridLayout(container)
    {
        setContentsMargins({});
    }
};

// Keeps a view as large as its parent.
class SizeFollower : public QObject {
public:
    // Needs a view that already has a parent.
    explicit SizeFollower(QWidget* view)
        : QObject(view)
    {
        view->parentWidget()->installEventFilter(this);
        view->setGeometry(view->parentWidget()->rect());
    }

    bool eventFilter(QObject* container, QEvent* event) override
    {
        auto* view = static_cast<QWidget*>(parent());
        // After a move to another parent, the old one still sends its events here; the comparison
        // leaves them out.
        if (event->type() == QEvent::Resize && container == view->parent())
            view->setGeometry(view->parentWidget()->rect());
        return false;
    }
};

// Lies over a view and takes its clicks. Being transparent for the mouse would not do: the click
// would go to what lies behind.
class Shield : public QWidget {
public:
    explicit Shield(QWidget* view)
        : QWidget(view)
    {
        // Presses the shield doesn't accept would otherwise go on to its parent, the very view it
        // covers.
        setAttribute(Qt::WA_NoMousePropagation);
        view->installEventFilter(this);
        new SizeFollower(this);
        show();
    }

    bool eventFilter(QObject*, QEvent* event) override
    {
        // A new child lies above its older siblings, so the shield has to come up again.
        if (event->type() == QEvent::ChildAdded)
            raise();
        return false;
    }
};

} // namespace

void addSubview(QWidget* view, QWidget* parent, int alignment)
{
    // Must be read before setParent, which hides the view. The attribute tells a view hidden on
    // purpose from one that was just never shown; only the former stays hidden.
    const bool wasHidden = view->isHidden() && view->testAttribute(Qt::WA_WState_ExplicitShowHide);
    view->setParent(parent);
    if (alignment == 0)
        addSuperviewSizedConstraints(view);
    view->setVisible(!wasHidden);
}

void embedInContainer(QWidget* view, QWidget* container) { addSubview(view, container, 0); }

void addSuperviewSizedConstraints(QWidget* view)
{
    QWidget* container = view->parentWidget();
    if (!container)
        return;
    if (!container->layout())
        new PileLayout(container);
    // A pile can take further views, all on top of each other. Any other layout belongs to someone
    // else and is left alone; the view then follows the parent's size outside of it.
    if (auto* pile = dynamic_cast<PileLayout*>(container->layout()))
        pile->addWidget(view, 0, 0);
    else
        followSizeOfParent(view);
}

void followSizeOfParent(QWidget* view) { new SizeFollower(view); }

static Shield* shieldOf(const QWidget* view)
{
    // Looks only at direct children, so the shield of a subview doesn't count.
    for (QObject* child : view->children()) {
        if (auto* shield = dynamic_cast<Shield*>(child))
            return shield;
    }
    return nullptr;
}

void setUserInteractionEnabled(QWidget* view, bool isEnabled)
{
    // At most one shield per view: turning off twice adds no second one, and a single call turns
    // clicks on again.
    if (isEnabled)
        delete shieldOf(view);
    else if (!shieldOf(view))
        new Shield(view);
}

QPointF mouseLocation(const QWidget* view)
{
    if (!view->window()->isVisible())
        return {};
    const QPointF location = view->mapFromGlobal(QCursor::pos());
    // Measured from the bottom left, like the locations in KXMouseEvent.
    return {location.x(), view->height() - location.y()};
}

void scrollToBottom(QScrollArea* area)
{
    area->verticalScrollBar()->setValue(area->verticalScrollBar()->maximum());
}
