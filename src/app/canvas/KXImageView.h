#pragma once

#include "canvas/PictureScene.h"
#include "canvas/ScrollGesture.h"
#include "notifications/KXObservers.h"
#include "views/KXSMouseEventTrackingView.h"

#include <QPointer>

class QNativeGestureEvent;

// The canvas. Mouse, touchpad, pen and space bar zoom and move the picture; what else they do in a
// mode is told to the delegate.
class KXImageView : public KXSMouseEventTrackingView, public PictureScene {
public:
    explicit KXImageView(bool useOpenGL, QWidget* parent = nullptr);

    enum Mode { Navigate, Crop, Pan, Draw, Pipette, Vignette, NoNavigation };
    Mode mode() const { return m_mode; }
    void setMode(Mode mode);
    Mode lastMode() const { return m_lastMode; } // to which the space bar's hand returns
    void setLastMode(Mode mode) { m_lastMode = mode; }
    bool isDragging() const { return m_isDragging; }

    void magnifyWithAmount(double amount); // about the pointer; 0.1 makes it a tenth larger
    void setBackgroundColor(QColor color);

    void setIgnoresInvalidateCursor(bool ignores); // something that lies over it has the cursor
    void invalidateCursor();

protected:
    void leftMouseDown(const KXMouseEvent& event) override;
    void leftMouseDragged(const KXMouseEvent& event) override;
    void leftMouseUp(const KXMouseEvent& event) override;
    void rightMouseDown(const KXMouseEvent& event) override;
    void mouseMoved(const KXMouseEvent& event) override;
    void mouseEntered() override;
    void mouseExited() override;
    void wheelEvent(QWheelEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;
    bool event(QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void paintCanvas(QPainter& painter);

    void setDragging(bool isDragging);
    void drawStroke(const KXMouseEvent& event);
    void vignetteClick(QPointF point);
    void click(const KXMouseEvent& event);
    void nativeGesture(const QNativeGestureEvent& gesture);

    void pointerIsAt(QPointF location);
    bool isOverPicture(QPointF point) const { return frameForImageVisiblePart().contains(point); }
    QRectF currentActionRect() const; // in the view
    QCursor cursorForCurrentState() const;
    QRectF paintedCursorPlace() const;

    QWidget* m_surface;
    QColor m_backgroundColor;

    Mode m_mode = Navigate, m_lastMode = Navigate;
    bool m_isNavigationEnabled = true, m_isDragging = false, m_isMovedBySpaceBar = false;
    bool m_ignoresInvalidateCursor = false;

    KXMouseEvent m_press;
    bool m_isClick = false; // until the pointer goes away from the press
    std::optional<QPointF> m_pointer; // while it is over the view
    QCursor m_paintedCursor; // one that is too large for the system
    ScrollGesture m_scrollGesture;
    double m_magnification = 0; // what was too little so far
    KXDelayedCall m_screenChange;
    KXObservers m_cursorNews;
};
