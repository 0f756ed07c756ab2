#pragma once

#include "canvas/HandTool.h"
#include "canvas/PictureScene.h"
#include "canvas/ScrollGesture.h"
#include "notifications/KXObservers.h"
#include "views/KXSMouseEventTrackingView.h"

#include <QPointer>

class QNativeGestureEvent;

// The canvas. Mouse, touchpad, pen and space bar zoom and move the picture; what the tool in use
// wants of them, it gets first.
class KXImageView : public KXSMouseEventTrackingView, public PictureScene {
public:
    explicit KXImageView(bool useOpenGL, QWidget* parent = nullptr);

    void setTool(CanvasTool* tool); // null: the hand alone
    void updateTool(QRectF place = {}); // paints the tool anew there, without a place everywhere

    void magnifyWithAmount(double amount); // about the pointer; 0.1 makes it a tenth larger
    void setBackgroundColor(QColor color);
    void invalidateCursor();

protected:
    void leftMouseDown(const KXMouseEvent& event) override;
    void leftMouseDragged(const KXMouseEvent& event) override;
    void leftMouseUp(const KXMouseEvent& event) override;
    void rightMouseDown(const KXMouseEvent& event) override;
    void mouseMoved(const KXMouseEvent& event) override;
    void mouseEntered(const KXMouseEvent& event) override;
    void mouseExited() override;
    void wheelEvent(QWheelEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    bool event(QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void paintCanvas(QPainter& painter);

    void paintTool(QPainter& painter);
    void nativeGesture(const QNativeGestureEvent& gesture);
    void setHandHeld(bool isHeld);
    CanvasTool* pressTool(const KXMouseEvent& event);

    void pointerIsAt(QPointF location);
    QCursor cursorAt(QPointF point) const;
    void updatePaintedCursor();
    QRectF paintedCursorPlace() const;

    QWidget* m_surface;
    QColor m_backgroundColor;

    HandTool m_hand{*this};
    CanvasTool* m_tool = nullptr;
    CanvasTool* m_dragging = nullptr; // whose the pressed button is

    std::optional<QPointF> m_pointer; // while it is over the view
    QPoint m_exit; // on the screen, where the pointer left it
    QCursor m_paintedCursor; // one that is too large for the system
    ScrollGesture m_scrollGesture;
    double m_magnification = 0; // what was too little so far
    KXDelayedCall m_screenChange;
    KXObservers m_cursorNews;
};
