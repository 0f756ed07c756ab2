#pragma once

#include "canvas/SceneLayer.h"

// The picture as it is after cropping, small, beneath the sharp renderings of the part that is
// seen. Its bounds are the picture's pixels; its scale and position are the zoom and the place of
// everything on the canvas. It lies on the layer that turns pictures upright.
class KXCroppedImageLayer : public SceneLayer {
public:
    double contentsScale = 1; // pixels of the screen to a point
    QRectF uncovered; // the part of the room that no strip lies over; null: all of it

    double currentScale() const { return transform().m11(); } // points to a pixel
    // Pixels of the screen to a pixel, with room around it and around this place of it or beside
    // it.
    double fitToContainerScale(QRectF place) const;

    // The part that is on the screen: its place there in whole pixels of the screen, its place in
    // the picture, and the size at which it is to be rendered: neither larger than the picture nor
    // than the screen.
    QRectF overlayerFrame() const;
    QRectF visibleRegion() const;
    QSizeF visibleSize() const;
    double visibleSizeScale() const; // pixels of the screen that a rendered one covers

    // The picture can be pulled a little away from the edge of what isn't covered. A small one
    // stays in the middle of the view, if that leaves as much room to a strip.
    QPointF newPosition(QPointF wanted) const;
    bool isImageMoveable() const; // some of it is outside or covered

    // Of the renderings that lie on it, where nothing of this small one is seen.
    QRectF coveredRegion;

protected:
    void draw(QPainter& painter) const override;

private:
    QRectF room() const { return superlayer()->bounds(); }
    QRectF free() const { return uncovered.isNull() ? room() : uncovered; }
    QPointF offsetForFrame(QRectF frame) const;
};
