#include "views/KXTrackingView.h"

#include <QMouseEvent>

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
