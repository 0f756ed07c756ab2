#include "canvas/KXSSplitLineView.h"

#include "theme/painting.h"
#include "theme/theme.h"

#include <QCoreApplication>
#include <QPainter>
#include <QWheelEvent>

KXSSplitLineView::KXSSplitLineView(QWidget* parent)
    : KXSMouseEventTrackingView(parent)
{
    setCursor(Qt::SplitHCursor);
    setFocusPolicy(Qt::TabFocus);
}

void KXSSplitLineView::setLineWidth(double width)
{
    m_lineWidth = width;
    update();
}

void KXSSplitLineView::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    QRectF line = rect();
    if (m_lineWidth > 0) {
        line.setX(std::floor((width() - m_lineWidth) / 2));
        line.setWidth(m_lineWidth);
    }
    if (showsFocus(this))
        painter.fillRect(onPixels(painter, line.adjusted(-2, 0, 2, 0)), theme().accent);
    painter.fillRect(onPixels(painter, line), Qt::black); // sets it off from a bright picture
    painter.fillRect(onPixels(painter, line.adjusted(1, 0, -1, 0)), theme().accent);
}

void KXSSplitLineView::keyPressEvent(QKeyEvent* event)
{
    const int direction = event->key() == Qt::Key_Left ? -1 : event->key() == Qt::Key_Right ? 1 : 0;
    if (const auto report = arrowKeyBlock; report && direction != 0)
        report(direction);
    else
        event->ignore();
}

void KXSSplitLineView::wheelEvent(QWheelEvent* event)
{
    if (!pictureBelow)
        return event->ignore();
    const QPointF place = pictureBelow->mapFromGlobal(event->globalPosition());
    QWheelEvent passedOn(place, event->globalPosition(), event->pixelDelta(), event->angleDelta(),
        event->buttons(), event->modifiers(), event->phase(), event->inverted(), event->source(),
        event->pointingDevice());
    passedOn.setTimestamp(event->timestamp());
    QCoreApplication::sendEvent(pictureBelow, &passedOn);
}
