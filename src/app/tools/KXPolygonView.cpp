#include "tools/KXPolygonView.h"

#include "canvas/KXImageView.h"
#include "canvas/cursors.h"
#include "views/subviews.h"

#include <QAbstractButton>
#include <QKeyEvent>
#include <QPainter>

static constexpr double kCatch = 7; // view points around the first corner
static constexpr char wayOut[] = "isWayOutOfLasso"; // a property of buttons

// Lies unseen over the whole window and has the focus, so that all input comes here. Whatever ends
// the polygon ends it too.
class KXPolygonView::Cover : public KXSMouseEventTrackingView {
public:
    Cover(KXPolygonView& lasso, KXImageView& canvas)
        : KXSMouseEventTrackingView(canvas.window())
        , m_lasso(&lasso)
        , m_canvas(canvas)
    {
        setAttribute(Qt::WA_NoMousePropagation);
        setContextMenuPolicy(Qt::PreventContextMenu);
        setCursor(polygonalCursor());
        for (auto* button : window()->findChildren<QAbstractButton*>())
            if (button->property(wayOut).toBool())
                m_waysOut << button;
        followSizeOfParent(this);
        raise();
        show();
        setFocus();
    }

    // May come from within one of its own events.
    void end()
    {
        m_lasso = nullptr;
        if (window()->focusWidget() == this)
            m_canvas.setFocus();
        hide();
        deleteLater();
    }

protected:
    bool event(QEvent* event) override
    {
        if (!m_lasso)
            return QObject::event(event);
        if (event->type() == QEvent::ShortcutOverride) {
            event->accept();
            return true;
        }
        return KXSMouseEventTrackingView::event(event);
    }

    void leftMouseDown(const KXMouseEvent& event) override
    {
        m_pressed = wayOutAt(event);
        if (!m_pressed)
            rightMouseDown(event);
    }
    void leftMouseUp(const KXMouseEvent& event) override
    {
        const QPointer<QAbstractButton> button = m_pressed;
        if (!button || wayOutAt(event) != button)
            return;
        m_lasso->clear();
        button->click();
    }
    void rightMouseDown(const KXMouseEvent& event) override
    {
        KXMouseEvent press = event;
        press.location = onCanvas(event);
        m_lasso->leftMouseDown(press);
    }
    void mouseMoved(const KXMouseEvent& event) override
    {
        setCursor(wayOutAt(event) ? QCursor(Qt::ArrowCursor) : polygonalCursor());
        m_lasso->mouseMoved(onCanvas(event));
    }
    void leftMouseDragged(const KXMouseEvent& event) override { mouseMoved(event); }
    void wheelEvent(QWheelEvent*) override { m_lasso->clear(); }
    void focusOutEvent(QFocusEvent*) override { m_lasso->clear(); }
    void keyPressEvent(QKeyEvent* event) override
    {
        static const QList<int> modifiers{Qt::Key_Shift, Qt::Key_Control, Qt::Key_Alt, Qt::Key_Meta,
            Qt::Key_AltGr, Qt::Key_CapsLock};
        if (!modifiers.contains(event->key()))
            m_lasso->clear();
    }

private:
    QPointF onCanvas(const KXMouseEvent& event) const
    {
        const QPointF corner = m_canvas.mapTo(window(), QPoint(0, m_canvas.height()));
        return {event.location.x() - corner.x(), event.location.y() - height() + corner.y()};
    }

    QAbstractButton* wayOutAt(const KXMouseEvent& event) const // or null
    {
        const QPoint place = QPointF(event.location.x(), height() - event.location.y()).toPoint();
        const auto isThere = [&](QAbstractButton* button) {
            return button && button->isVisible() && button->isEnabled()
                && button->rect().contains(button->mapFrom(window(), place));
        };
        const auto found = std::ranges::find_if(m_waysOut, isThere);
        return found == m_waysOut.end() ? nullptr : *found;
    }

    KXPolygonView* m_lasso; // null: has ended
    KXImageView& m_canvas;
    QList<QPointer<QAbstractButton>> m_waysOut;
    QPointer<QAbstractButton> m_pressed; // one of them
};

KXPolygonView::KXPolygonView(KXImageView& canvas)
    : m_canvas(canvas)
{
}

KXPolygonView::~KXPolygonView() { clear(); }

void KXPolygonView::addWayOut(QWidget* button) { button->setProperty(wayOut, true); }

// ---- corners

bool KXPolygonView::isAtFirstCorner(QPointF location) const
{
    const QPointF way
        = location - m_canvas.transformPointFromImageCoordinateSystem(m_corners.first());
    return std::abs(way.x()) <= kCatch && std::abs(way.y()) <= kCatch;
}

void KXPolygonView::leftMouseDown(const KXMouseEvent& event)
{
    if (!m_corners.isEmpty() && (event.clickCount == 2 || isAtFirstCorner(event.location)))
        return close();
    m_corners << m_canvas.transformPointToImageCoordinateSystem(event.location);
    mouseMoved(event.location);
    if (!m_cover)
        m_cover = new Cover(*this, m_canvas);
}

void KXPolygonView::mouseMoved(QPointF location)
{
    m_looseEnd = isAtFirstCorner(location)
        ? m_corners.first()
        : m_canvas.transformPointToImageCoordinateSystem(location);
    m_canvas.updateTool();
}

void KXPolygonView::close()
{
    const QTransform fromTop(1, 0, 0, -1, 0, m_canvas.photographSize().height());
    const QPolygonF path = fromTop.map(m_corners);
    clear();
    if (const auto report = callback; report && path.size() > 2) // a copy: it may end the lasso
        report(path);
}

void KXPolygonView::clear()
{
    if (m_corners.isEmpty())
        return;
    m_corners.clear();
    if (m_cover)
        static_cast<Cover*>(std::exchange(m_cover, nullptr).data())->end();
    m_canvas.updateTool();
}

// ---- look

void KXPolygonView::paint(QPainter& painter) const
{
    if (m_corners.isEmpty())
        return;
    QPolygonF line;
    for (const QPointF corner : m_corners)
        line << m_canvas.transformPointFromImageCoordinateSystem(corner);
    const QPointF first = line.first();
    line << m_canvas.transformPointFromImageCoordinateSystem(m_looseEnd);

    painter.setRenderHint(QPainter::Antialiasing);
    painter.setBrush(Qt::NoBrush);
    // Dashes are measured in widths of the pen.
    QPen pen(Qt::black, 2, Qt::SolidLine, Qt::FlatCap);
    pen.setDashPattern({4, 2});
    painter.setPen(pen);
    painter.drawPolyline(line);
    pen = QPen(Qt::white, 1.5, Qt::SolidLine, Qt::FlatCap);
    pen.setDashPattern({4, 4});
    pen.setDashOffset(-2 / 3.); // leaves a black rim at both ends
    painter.setPen(pen);
    painter.drawPolyline(line);
    if (m_looseEnd == m_corners.first()) { // a click would close it
        painter.setPen(Qt::white);
        painter.drawEllipse(first, kCatch, kCatch);
    }
}
