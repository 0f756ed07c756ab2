/*
 * Turns Qt's mouse and pen events into KXMouseEvent and hands them to virtual methods. Mouse and
 * pen meet in press, move and release, so a subclass needn't know which of them it was. For the
 * left button, press and move call the subclass first and then the owner's block.
 */
#include "views/KXSMouseEventTrackingView.h"

#include <QMouseEvent>
#include <QTabletEvent>

KXSMouseEventTrackingView::KXSMouseEventTrackingView(QWidget* parent)
    : QWidget(parent)
{
    // Without this Qt sends moves only while a button is held, and mouseMoved would never be
    // called.
    setMouseTracking(true);
}

KXMouseEvent KXSMouseEventTrackingView::eventFor(const QSinglePointEvent& event) const
{
    const QPointF position = event.position();
    // Qt counts y downwards: in a view 100 high, its y of 30 becomes 70 here.
    return {.location = {position.x(), height() - position.y()}, .modifiers = event.modifiers()};
}

static void call(const std::function<void(const KXMouseEvent&)>& block, const KXMouseEvent& event)
{
    if (const auto copy = block) // the block may be replaced while it runs
        copy(event);
}

void KXSMouseEventTrackingView::press(const KXMouseEvent& event, Qt::MouseButton button)
{
    // The right button has no block and no drag; it ends here.
    if (button == Qt::RightButton)
        return rightMouseDown(event);
    leftMouseDown(event);
    call(mouseDownBlock, event);
}

void KXSMouseEventTrackingView::move(const KXMouseEvent& event, Qt::MouseButtons buttons)
{
    // The left button decides, even if others are held too. With only other buttons down, the move
    // is neither a drag nor a hover and is dropped.
    if (buttons & Qt::LeftButton) {
        leftMouseDragged(event);
        call(mouseDraggedBlock, event);
    } else if (!buttons) {
        mouseMoved(event);
    }
}

void KXSMouseEventTrackingView::release(const KXMouseEvent& event, Qt::MouseButton button)
{
    if (button == Qt::LeftButton)
        leftMouseUp(event);
}

static bool isForUs(const QSinglePointEvent* event)
{
    return event->button() == Qt::LeftButton || event->button() == Qt::RightButton;
}

void KXSMouseEventTrackingView::mousePressEvent(QMouseEvent* event)
{
    // A press that isn't accepted, such as one of the middle button, goes on to the parent.
    event->setAccepted(isForUs(event));
    if (isForUs(event))
        press(eventFor(*event), event->button());
}

// Qt sends this in place of the second press, so it has to start a press as well; otherwise the
// following drag and release would have no beginning.
void KXSMouseEventTrackingView::mouseDoubleClickEvent(QMouseEvent* event)
{
    event->setAccepted(isForUs(event));
    KXMouseEvent second = eventFor(*event);
    second.clickCount = 2;
    if (isForUs(event))
        press(second, event->button());
}

void KXSMouseEventTrackingView::mouseMoveEvent(QMouseEvent* event)
{
    move(eventFor(*event), event->buttons());
}

void KXSMouseEventTrackingView::mouseReleaseEvent(QMouseEvent* event)
{
    release(eventFor(*event), event->button());
}

void KXSMouseEventTrackingView::tabletEvent(QTabletEvent* event)
{
    // A move has no button of its own, so it is let in by its type. Accepting matters: for a pen
    // event that is ignored, Qt sends a mouse event instead, and the stroke would arrive twice.
    event->setAccepted(event->type() == QEvent::TabletMove || isForUs(event));
    if (!event->isAccepted())
        return;

    KXMouseEvent stroke = eventFor(*event);
    stroke.pressure = event->pressure();
    stroke.eraser = event->pointerType() == QPointingDevice::PointerType::Eraser;
    if (event->type() == QEvent::TabletPress)
        press(stroke, event->button());
    else if (event->type() == QEvent::TabletMove)
        move(stroke, event->buttons());
    else
        release(stroke, event->button());
}

void KXSMouseEventTrackingView::enterEvent(QEnterEvent* event) { mouseEntered(eventFor(*event)); }

void KXSMouseEventTrackingView::leaveEvent(QEvent*) { mouseExited(); }
