#include "canvas/KXImageView.h"

#include <QApplication>
#include <QKeyEvent>

// ---- mouse and pen

void KXImageView::setDragging(bool isDragging)
{
    m_isDragging = isDragging;
    invalidateCursor();
}

void KXImageView::leftMouseDown(const KXMouseEvent& event)
{
    pointerIsAt(event.location);
    m_press = event;
    m_isClick = !delegate->passesMouseEvents();
    if (!m_isClick)
        return;
    if (m_mode == Vignette)
        return vignetteClick(event.location);
    if (!m_isNavigationEnabled)
        return;
    if ((m_mode == Navigate || m_mode == Pan) && isImageMoveable()) {
        setDragging(true);
    } else if (m_mode == Draw && currentActionRect().contains(event.location)) {
        setDragging(true);
        delegate->didBeginDrawing();
        drawStroke(event);
    }
}

void KXImageView::leftMouseDragged(const KXMouseEvent& event)
{
    const QPointF from = m_pointer.value_or(event.location);
    pointerIsAt(event.location);
    const double distance = (event.location - m_press.location).manhattanLength();
    m_isClick = m_isClick && distance < QApplication::startDragDistance();
    if (!m_isDragging || delegate->passesMouseEvents())
        return;
    if (m_mode == Draw)
        drawStroke(event);
    else
        moveBy(event.location - from);
}

void KXImageView::leftMouseUp(const KXMouseEvent& event)
{
    if (m_mode == Pipette && m_isClick)
        delegate->didPipetClickAtPoint(
            transformPointToCroppedImageCoordinateSystem(event.location));
    if (m_mode == Draw && m_isDragging)
        delegate->didEndDrawing();
    setDragging(false);
    if (m_mode == Pan && !m_isMovedBySpaceBar)
        setMode(m_lastMode);
    if (m_isNavigationEnabled && m_isClick && isOverPicture(event.location))
        click(event);
}

void KXImageView::click(const KXMouseEvent& event)
{
    if (m_press.clickCount == 2)
        delegate->didEventDoubleClick(event);
    else if ((m_mode == Navigate || m_mode == Pan) && delegate->shouldSmartZoomOnClick())
        smartZoom(event.location);
}

void KXImageView::drawStroke(const KXMouseEvent& event)
{
    delegate->didDrawAtRelatedPoint(relativePoint(event.location), event.pressure);
}

void KXImageView::vignetteClick(QPointF point)
{
    const auto offset = [](QPointF place, QSizeF size) {
        return QPointF(place.x() * 200 / size.width() - 100, place.y() * 200 / size.height() - 100);
    };
    delegate->didVignetteClick(
        offset(transformPointToCroppedImageCoordinateSystem(point), croppedSize()),
        offset(transformPointToImageCoordinateSystem(point), photographSize()));
}

void KXImageView::rightMouseDown(const KXMouseEvent& event)
{
    if (m_mode != Crop)
        delegate->didReceiveRightClick(event, isOverPicture(event.location));
}

void KXImageView::mouseMoved(const KXMouseEvent& event) { pointerIsAt(event.location); }

void KXImageView::mouseEntered()
{
    const QWidget* focused = QApplication::focusWidget();
    if (!focused || !focused->testAttribute(Qt::WA_InputMethodEnabled)) // no text is being edited
        setFocus(Qt::MouseFocusReason);
}

void KXImageView::mouseExited()
{
    if (!m_isDragging)
        m_pointer.reset();
    m_surface->update();
}

// ---- wheel and touchpad

void KXImageView::wheelEvent(QWheelEvent* event)
{
    event->accept();
    const QPointF point(event->position().x(), height() - event->position().y());
    const auto [kind, notches, delta] = m_scrollGesture.read(*event);
    if (!m_isNavigationEnabled || !delegate->canNavigate())
        return;
    if ((event->modifiers() & Qt::ShiftModifier) && delegate->isDrawing())
        delegate->didScrollWheelUp(kind == ScrollGesture::Wheel ? notches > 0 : delta.y() > 0);
    else if (kind == ScrollGesture::Wheel)
        scaleBy(std::pow(notches > 0 ? 1.2 : 0.8, std::abs(notches)), point);
    else if (kind == ScrollGesture::Zoom)
        scaleBy(1 + delta.y() / 300, point);
    else if (kind == ScrollGesture::Move && !moveBy({delta.x(), -delta.y()}) && !isImageMoveable())
        delegate->didPassScrollWheel(delta);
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
    if (gesture.modifiers() & Qt::ShiftModifier)
        return;
    const QPointF point(gesture.position().x(), height() - gesture.position().y());
    if (gesture.gestureType() == Qt::ZoomNativeGesture && delegate->canNavigate())
        magnifyWithAmount(gesture.value());
    else if (gesture.gestureType() == Qt::SmartZoomNativeGesture
        && (m_mode == Navigate || m_mode == Draw))
        smartZoom(point);
}

// Small amounts add up, since touchpads send many.
void KXImageView::magnifyWithAmount(double amount)
{
    if (!m_isNavigationEnabled)
        return;
    m_magnification += amount;
    if (std::abs(m_magnification) <= 0.01)
        return;
    const QPointF middle = QRectF(rect()).center();
    scaleBy(1 + std::exchange(m_magnification, 0), m_pointer.value_or(middle));
}

// ---- the space bar, a hand for as long as it is held

void KXImageView::keyPressEvent(QKeyEvent* event)
{
    const bool isHand = event->key() == Qt::Key_Space && m_isNavigationEnabled && m_pointer
        && delegate->shouldNavigateWithSpaceBar();
    if (!isHand)
        return KXSMouseEventTrackingView::keyPressEvent(event);
    if (m_mode == Pan)
        return;
    delegate->didEventSpaceBar(true);
    m_isMovedBySpaceBar = true;
    setMode(Pan);
}

void KXImageView::keyReleaseEvent(QKeyEvent* event)
{
    if (event->key() != Qt::Key_Space || !m_isMovedBySpaceBar)
        return KXSMouseEventTrackingView::keyReleaseEvent(event);
    if (event->isAutoRepeat())
        return;
    m_isMovedBySpaceBar = false;
    delegate->didEventSpaceBar(false);
    if (!m_isDragging) // else the end of the drag returns to the tool
        setMode(m_lastMode);
}
