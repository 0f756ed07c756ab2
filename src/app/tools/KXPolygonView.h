#pragma once

#include "views/KXMouseEvent.h"

#include <QPointer>
#include <QPolygonF>

#include <functional>

class KXImageView;
class QPainter;

// The lasso: clicks on the canvas set the corners of a polygon on the photograph, until one on the
// first corner or a double click closes it.
//
// The tool that offers it passes on the press that begins a polygon, and paints it. While one is
// open, all input of the window is the lasso's: a click anywhere sets a corner; a key, the wheel or
// a window that loses the focus gives the polygon up. So does a click on a button that was named by
// addWayOut(), which works as ever.
class KXPolygonView {
public:
    explicit KXPolygonView(KXImageView& canvas);
    ~KXPolygonView();
    KXPolygonView(const KXPolygonView&) = delete;
    KXPolygonView& operator=(const KXPolygonView&) = delete;

    // A closed polygon in pixels of the photograph from its top left, as KXMask::generatePolygon
    // takes it. One without an area is given up.
    std::function<void(const QPolygonF& path)> callback;

    static void addWayOut(QWidget* button); // for as long as the button lives

    void leftMouseDown(const KXMouseEvent& event);
    void clear(); // gives the polygon up
    void paint(QPainter& painter) const; // with y up, as tools do

private:
    class Cover;

    void mouseMoved(QPointF location);
    void close();
    bool isAtFirstCorner(QPointF location) const;

    KXImageView& m_canvas;
    // In pixels of the photograph, so that they stay on it. Without any, no polygon is open.
    QPolygonF m_corners;
    QPointF m_looseEnd; // follows the pointer
    QPointer<QWidget> m_cover;
};
