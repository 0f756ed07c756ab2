#pragma once

#include "canvas/PictureScene.h"
#include "views/KXMouseEvent.h"

#include <QCursor>

class QPainter;
class QPainterPath;

// A shape that lies over the picture and is changed by its handles. Who shows it paints it and
// feeds it with the pointer; points are those of the view, y grows upwards.
//
// The shape is kept in fractions of a frame, so that it stays in its place however the picture is
// zoomed: of the photograph in stored orientation, as masks are, or of the picture as it is seen.
// Its middle stays inside the cropped picture.
class CanvasControl {
public:
    using Choice = PictureScene::Frame (PictureScene::*)() const;

    explicit CanvasControl(
        const PictureScene& picture, Choice counted = &PictureScene::storedPhotograph)
        : m_picture(picture)
        , m_frame(counted)
    {
    }
    virtual ~CanvasControl() = default;

    // The shape has changed: true at each step of a drag, false at its end and after other changes.
    std::function<void(bool isDragging)> callback;

    bool waitForBeginning = true; // there is no shape yet, and the next drag draws one
    virtual void reset(); // waits again; a drag that goes on has no effect any more

    void leftMouseDown(const KXMouseEvent& press);
    void leftMouseDragged(const KXMouseEvent& event);
    void leftMouseUp(const KXMouseEvent&);
    QCursor cursorAt(QPointF point) const;
    void paint(QPainter& painter) const;

protected:
    // What lies under the pointer is held from the press to the release.
    virtual void hold(QPointF press) = 0;
    virtual bool dragTo(QPointF point) = 0; // false: nothing has changed
    virtual QCursor cursorOver(QPointF point) const = 0; // of what is held, if anything is
    virtual void paintShape(QPainter& painter) const = 0;

    bool isHeld() const { return m_press.has_value(); }
    QPointF press() const { return *m_press; }
    void shapeDidChange(bool isDragging = false);

    static double angleOf(QPointF way); // counter-clockwise from the right
    static QPointF turned(QPointF way, double angle); // counter-clockwise

    virtual QRectF room() const { return visiblePicture(); } // where it is seen and can be held
    QRectF visiblePicture() const; // in the view
    QRectF view() const { return m_picture.viewBounds(); }
    QPointF inPicture(QPointF point) const; // the nearest one there
    PictureScene::Frame frame() const { return (m_picture.*m_frame)(); }

private:
    const PictureScene& m_picture;
    const Choice m_frame;
    std::optional<QPointF> m_press;
    bool m_isDragged = false; // since the press
};
