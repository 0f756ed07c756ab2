#pragma once

#include "views/KXMouseEvent.h"

#include <QWidget>

#include <functional>

class QSinglePointEvent;

// A view that is worked on with mouse or pen, like a curve or the canvas. Its origin is at the
// bottom left. A drag goes on to this view until the release, wherever it leads.
class KXSMouseEventTrackingView : public QWidget {
public:
    explicit KXSMouseEventTrackingView(QWidget* parent = nullptr);

    // For an owner that is no subclass.
    std::function<void(const KXMouseEvent&)> mouseDownBlock, mouseDraggedBlock;

protected:
    virtual void leftMouseDown(const KXMouseEvent&) { }
    virtual void leftMouseDragged(const KXMouseEvent&) { }
    virtual void leftMouseUp(const KXMouseEvent&) { }
    virtual void rightMouseDown(const KXMouseEvent&) { }
    virtual void mouseMoved(const KXMouseEvent&) { }
    virtual void mouseEntered(const KXMouseEvent&) { }
    virtual void mouseExited() { }

    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void tabletEvent(QTabletEvent* event) override;
    void enterEvent(QEnterEvent* event) override;
    void leaveEvent(QEvent* event) override;

private:
    KXMouseEvent eventFor(const QSinglePointEvent& event) const;
    void press(const KXMouseEvent& event, Qt::MouseButton button);
    void move(const KXMouseEvent& event, Qt::MouseButtons buttons);
    void release(const KXMouseEvent& event, Qt::MouseButton button);
};
