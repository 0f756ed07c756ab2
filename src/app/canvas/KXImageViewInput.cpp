#include "canvas/KXImageView.h"

#include <QApplication>
#include <QKeyEvent>

// ---- mouse and pen

// Who takes the press gets the drag.
CanvasTool* KXImageView::pressTool(const KXMouseEvent& event)
{
    if (m_tool && !m_hand.isHeld && m_tool->leftMouseDown(event))
        return m_tool;
    if (!delegate->canNavigate())
        return nullptr;
    m_hand.leftMouseDown(event);
    return &m_hand;
}

void KXImageView::leftMouseDown(const KXMouseEvent& event)
{
    m_dragging = delegate->passesMouseEvents() ? nullptr : pressTool(event);
    pointerIsAt(event.location);
}

void KXImageView::leftMouseDragged(const KXMouseEvent& event)
{
    if (m_dragging && !delegate->passesMouseEvents())
        m_dragging->leftMouseDragged(event);
    pointerIsAt(event.location);
}

void KXImageView::leftMouseUp(const KXMouseEvent& event)
{
    if (CanvasTool* tool = std::exchange(m_dragging, nullptr))
        tool->leftMouseUp(event);
    invalidateCursor();
}

void KXImageView::rightMouseDown(const KXMouseEvent& event)
{
    if (!m_tool || !m_tool->rightMouseDown(event))
        delegate->didReceiveRightClick(event, frameForImageVisiblePart().contains(event.location));
}

void KXImageView::mouseMoved(const KXMouseEvent& event)
{
    if (m_tool && !m_hand.isHeld && !delegate->passesMouseEvents())
        m_tool->mouseMoved(event);
    pointerIsAt(event.location);
}

void KXImageView::mouseEntered(const KXMouseEvent& event)
{
    if (!m_dragging)
        mouseMoved(event); // no other news comes of a pointer that rests
    const QWidget* control = window()->focusWidget();
    const bool isUsable = control && control->isVisible() && control->focusPolicy() & Qt::TabFocus;
    if (isUsable && QCursor::pos() == m_exit)
        return; // a menu or dialog above it has gone, and the keyboard keeps its place
    const QWidget* focused = QApplication::focusWidget();
    if (!focused || !focused->testAttribute(Qt::WA_InputMethodEnabled)) // no text is being edited
        setFocus(Qt::MouseFocusReason);
}

void KXImageView::mouseExited()
{
    m_exit = QCursor::pos();
    if (m_dragging)
        return;
    if (m_tool)
        m_tool->mouseExited();
    m_pointer.reset();
    m_surface->update();
}

// ---- wheel and touchpad

void KXImageView::wheelEvent(QWheelEvent* event)
{
    event->accept();
    const QPointF point(event->position().x(), height() - event->position().y());
    const auto [kind, notches, delta] = m_scrollGesture.read(*event);
    if (!delegate->canNavigate())
        return;
    if ((event->modifiers() & Qt::ShiftModifier) && delegate->isDrawing())
        delegate->didScrollWheelUp(kind == ScrollGesture::Wheel ? notches > 0 : delta.y() > 0);
    else if (kind == ScrollGesture::Wheel)
        scaleBy(std::pow(notches > 0 ? 1.2 : 0.8, std::abs(notches)), point);
    else if (kind == ScrollGesture::Zoom)
        scaleBy(1 + delta.y() / 300, point);
    else if (kind == ScrollGesture::Move)
        moveBy({delta.x(), -delta.y()});
    invalidateCursor();
}

bool KXImageView::event(QEvent* event)
{
    if (event->type() != QEvent::NativeGesture)
        return KXSMouseEventTrackingView::event(event);
    nativeGesture(static_cast<const QNativeGestureEvent&>(*event));
    return true;
}

void KXImageView::nativeGesture(const QNativeGestureEvent& gesture)
{
    if ((gesture.modifiers() & Qt::ShiftModifier) || !delegate->canNavigate())
        return;
    if (gesture.gestureType() == Qt::ZoomNativeGesture)
        magnifyWithAmount(gesture.value());
    else if (gesture.gestureType() == Qt::SmartZoomNativeGesture)
        smartZoom({gesture.position().x(), height() - gesture.position().y()});
}

// Small amounts add up, since touchpads send many.
void KXImageView::magnifyWithAmount(double amount)
{
    m_magnification += amount;
    if (std::abs(m_magnification) <= 0.01)
        return;
    const QPointF middle = QRectF(rect()).center();
    scaleBy(1 + std::exchange(m_magnification, 0), m_pointer.value_or(middle));
}

// ---- the space bar, a hand for as long as it is held

void KXImageView::setHandHeld(bool isHeld)
{
    if (std::exchange(m_hand.isHeld, isHeld) == isHeld)
        return;
    m_tool->handIsHeld(isHeld);
    invalidateCursor();
}

void KXImageView::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Space && m_tool && m_pointer && delegate->canNavigate())
        setHandHeld(true);
    else
        KXSMouseEventTrackingView::keyPressEvent(event);
}

void KXImageView::keyReleaseEvent(QKeyEvent* event)
{
    if (event->key() != Qt::Key_Space || !m_hand.isHeld)
        return KXSMouseEventTrackingView::keyReleaseEvent(event);
    if (!event->isAutoRepeat())
        setHandHeld(false);
}

void KXImageView::focusOutEvent(QFocusEvent* event)
{
    setHandHeld(false); // the release goes elsewhere
    KXSMouseEventTrackingView::focusOutEvent(event);
}
