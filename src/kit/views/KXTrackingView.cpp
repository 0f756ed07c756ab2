/*
 * Passes on the pointer's coming and going, left presses and wishes for a menu to callbacks. While
 * the pointer is inside, the view also filters the events of the whole application to notice
 * closing menus. Callbacks are copied before the call, so they may be replaced while they run.
 */
#include "views/KXTrackingView.h"

#include <QApplication>
#include <QContextMenuEvent>

void KXTrackingView::enterEvent(QEnterEvent*)
{
    qApp->installEventFilter(this); // until the pointer leaves
    if (const auto callback = updateCallback)
        callback(true);
}

void KXTrackingView::leaveEvent(QEvent*)
{
    qApp->removeEventFilter(this);
    if (const auto callback = updateCallback)
        callback(false);
}

// Nobody else tells when the pointer has left while a menu was open.
bool KXTrackingView::eventFilter(QObject* object, QEvent* event)
{
    // With nested menus only the last one to close counts, as until then another popup is active.
    const bool hasMenuClosed = event->type() == QEvent::Hide && object->isWidgetType()
        && static_cast<QWidget*>(object)->windowType() == Qt::Popup
        && !QApplication::activePopupWidget();
    // Goes through leaveEvent like a real leave, which also removes this filter.
    if (hasMenuClosed && !visibleRegion().contains(mapFromGlobal(QCursor::pos()))) {
        QEvent leave(QEvent::Leave);
        QCoreApplication::sendEvent(this, &leave);
    }
    return false;
}

void KXTrackingView::mousePressEvent(QMouseEvent* event)
{
    const auto callback = selectedCallback;
    event->setAccepted(callback && event->button() == Qt::LeftButton);
    if (event->isAccepted())
        callback();
}

void KXTrackingView::contextMenuEvent(QContextMenuEvent* event)
{
    const auto callback = menuCallback;
    event->setAccepted(callback != nullptr);
    if (!callback)
        return;
    // Lives only during the callback, which must not keep the pointer.
    const QMouseEvent press(QEvent::MouseButtonPress, event->pos(), event->globalPos(),
        Qt::RightButton, Qt::RightButton, event->modifiers());
    callback(event->reason() == QContextMenuEvent::Mouse ? &press : nullptr);
}
