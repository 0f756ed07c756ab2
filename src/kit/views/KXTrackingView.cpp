#include "views/KXTrackingView.h"

#include <QContextMenuEvent>

void KXTrackingView::enterEvent(QEnterEvent*)
{
    if (const auto callback = updateCallback)
        callback(true);
}

void KXTrackingView::leaveEvent(QEvent*)
{
    if (const auto callback = updateCallback)
        callback(false);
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
    const QMouseEvent press(QEvent::MouseButtonPress, event->pos(), event->globalPos(),
        Qt::RightButton, Qt::RightButton, event->modifiers());
    callback(event->reason() == QContextMenuEvent::Mouse ? &press : nullptr);
}
