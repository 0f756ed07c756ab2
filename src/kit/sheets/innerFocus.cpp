#include "sheets/innerFocus.h"

#include <QApplication>
#include <QWidget>

static bool takesTab(const QWidget* view, const QWidget* container)
{
    return container->isAncestorOf(view) && view->isEnabled() && view->isVisibleTo(container)
        && (view->focusPolicy() & Qt::TabFocus) == Qt::TabFocus;
}

QWidget* nextFocusInside(QWidget* container, bool next)
{
    QWidget* focused = QApplication::focusWidget();
    QWidget* start = focused && container->isAncestorOf(focused) ? focused : container;
    QWidget* view = start;
    do {
        view = next ? view->nextInFocusChain() : view->previousInFocusChain();
    } while (view != start && !takesTab(view, container));
    return takesTab(view, container) ? view : nullptr;
}

void moveFocusInside(QWidget* container, bool next)
{
    if (QWidget* view = nextFocusInside(container, next))
        view->setFocus(next ? Qt::TabFocusReason : Qt::BacktabFocusReason);
}
