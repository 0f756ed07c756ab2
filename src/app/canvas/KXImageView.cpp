#include "canvas/KXImageView.h"

#include "canvas/KXPreviewGLLayer.h"
#include "canvas/KXPreviewLayer.h"
#include "canvas/cursors.h"
#include "canvas/surface.h"
#include "notifications/names.h"

#include <QPainter>
#include <QResizeEvent>

static std::unique_ptr<KXPreviewLayerProtocol> makeLayer(bool useOpenGL)
{
    if (useOpenGL)
        return std::make_unique<KXPreviewGLLayer>();
    return std::make_unique<KXPreviewLayer>();
}

KXImageView::KXImageView(bool useOpenGL, QWidget* parent)
    : KXSMouseEventTrackingView(parent)
    , PictureScene(makeLayer(useOpenGL), makeLayer(useOpenGL))
{
    m_surface = makeSurface(
        useOpenGL, [this](QPainter& painter, QRect) { paintCanvas(painter); }, this);
    setFocusPolicy(Qt::ClickFocus);
    needsDisplayBlock = [this](QRectF rect) {
        m_surface->update(QRectF(rect.x(), height() - rect.bottom(), rect.width(), rect.height())
                              .toAlignedRect());
    };
    m_cursorNews.add(KXCursorDidChangeNotification, {}, [this] { invalidateCursor(); });
}

void KXImageView::resizeEvent(QResizeEvent* event)
{
    setScreenScale(devicePixelRatioF());
    setSize(event->size());
}

void KXImageView::setBackgroundColor(QColor color)
{
    m_backgroundColor = color;
    m_surface->update();
}

void KXImageView::paintCanvas(QPainter& painter)
{
    const double pixelsToPoint = painter.device()->devicePixelRatioF();
    if (pixelsToPoint != screenScale()) // the window has gone to another screen
        m_screenChange.start(0, [this, pixelsToPoint] { setScreenScale(pixelsToPoint); });
    painter.fillRect(rect(), m_backgroundColor);
    paint(painter);
    if (m_pointer && !m_paintedCursor.pixmap().isNull())
        painter.drawPixmap(paintedCursorPlace().topLeft(), m_paintedCursor.pixmap());
}

// ---- modes

void KXImageView::setMode(Mode mode)
{
    if (mode == m_mode)
        return invalidateCursor();
    setDragging(false);
    m_lastMode = std::exchange(m_mode, mode);
    if (m_lastMode == Crop || mode == Crop)
        setShowsWholePhotograph(mode == Crop);
    if (mode == Crop || mode == NoNavigation)
        m_isNavigationEnabled = false;
    else if (m_lastMode == Crop || mode == Navigate || mode == Draw)
        m_isNavigationEnabled = true;
    delegate->didChangeMode();
    invalidateCursor();
}

// ---- the pointer's own look

void KXImageView::setIgnoresInvalidateCursor(bool ignores)
{
    m_ignoresInvalidateCursor = ignores;
    invalidateCursor();
}

void KXImageView::pointerIsAt(QPointF location)
{
    if (m_pointer && !m_paintedCursor.pixmap().isNull())
        m_surface->update(paintedCursorPlace().toAlignedRect());
    m_pointer = location;
    invalidateCursor();
}

// Larger than the window system shows them everywhere.
static bool isTooLarge(const QCursor& cursor)
{
    const QSizeF size = cursor.pixmap().deviceIndependentSize();
    return size.width() > 64 || size.height() > 64;
}

void KXImageView::invalidateCursor()
{
    if (m_ignoresInvalidateCursor || !m_pointer)
        return;
    const bool isInside = m_isDragging || currentActionRect().contains(*m_pointer);
    const QCursor cursor = isInside ? cursorForCurrentState() : Qt::ArrowCursor;
    const bool isPainted = isTooLarge(cursor);
    m_paintedCursor = isPainted ? cursor : QCursor();
    if (isPainted)
        m_surface->update(paintedCursorPlace().toAlignedRect());
    const QCursor shown = isPainted ? Qt::BlankCursor : cursor;
    if (shown != this->cursor())
        setCursor(shown);
}

QRectF KXImageView::paintedCursorPlace() const
{
    return placeOfCursor(m_paintedCursor, {m_pointer->x(), height() - m_pointer->y()});
}

QCursor KXImageView::cursorForCurrentState() const
{
    switch (m_mode) {
    case Navigate:
    case Pan:
        if (!isImageMoveable())
            return delegate->cursorForIdleMode();
        return m_isDragging ? Qt::ClosedHandCursor : Qt::OpenHandCursor;
    case Draw:
        return delegate->cursorForDrawing();
    case Pipette:
        return pickerCursor();
    case Vignette:
        return Qt::CrossCursor;
    default:
        return Qt::ArrowCursor;
    }
}

QRectF KXImageView::currentActionRect() const
{
    const QRectF picture = frameForImageVisiblePart();
    if (m_mode != Draw || delegate->isActionRectEqualToImage())
        return picture;
    const double radius = delegate->brushRadiusForDrawing(); // strokes may begin beside the picture
    return picture.adjusted(-radius, -radius, radius, radius) & QRectF(rect());
}
