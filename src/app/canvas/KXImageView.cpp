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
    if (m_tool)
        paintTool(painter);
    if (m_pointer && !m_paintedCursor.pixmap().isNull())
        painter.drawPixmap(paintedCursorPlace().topLeft(), m_paintedCursor.pixmap());
}

// ---- the tool

void KXImageView::setTool(CanvasTool* tool)
{
    m_dragging = nullptr;
    setHandHeld(false); // the release is told to another one
    m_tool = tool;
    m_surface->update();
    invalidateCursor();
}

void KXImageView::updateTool(QRectF place)
{
    needsDisplayBlock(place.isNull() ? QRectF(rect()) : place);
}

void KXImageView::paintTool(QPainter& painter)
{
    painter.save();
    painter.setTransform(QTransform(1, 0, 0, -1, 0, height()), true);
    m_tool->paint(painter);
    painter.restore();
}

// ---- the pointer's own look

void KXImageView::pointerIsAt(QPointF location)
{
    updatePaintedCursor();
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
    if (!m_pointer)
        return;
    const QCursor cursor = cursorAt(*m_pointer);
    const bool isPainted = isTooLarge(cursor);
    updatePaintedCursor(); // the next one may be smaller, or none
    m_paintedCursor = isPainted ? cursor : QCursor();
    updatePaintedCursor();
    const QCursor shown = isPainted ? Qt::BlankCursor : cursor;
    if (shown != this->cursor())
        setCursor(shown);
}

void KXImageView::updatePaintedCursor()
{
    if (m_pointer && !m_paintedCursor.pixmap().isNull())
        m_surface->update(paintedCursorPlace().toAlignedRect());
}

QRectF KXImageView::paintedCursorPlace() const
{
    return placeOfCursor(m_paintedCursor, {m_pointer->x(), height() - m_pointer->y()});
}

QCursor KXImageView::cursorAt(QPointF point) const
{
    const bool isOfTool = m_tool && (m_dragging ? m_dragging == m_tool : !m_hand.isHeld);
    const auto cursor = isOfTool ? m_tool->cursorAt(point) : std::nullopt;
    return cursor.value_or(*m_hand.cursorAt(point));
}
