#pragma once

#include "layers/PictureState.h"

// The pixels of a render, laid over the whole canvas; no finer than the canvas itself.
struct Grid {
    Place place;
    QTransform toCanvas; // from grid to canvas pixels, both with a top left origin
    quint64 key = 0; // equal for grids with the same pixels

    // The whole canvas with a longer side of at most this.
    static Grid fitting(const PictureState& picture, int longerSide);
    // Fine enough for `scale` pixels for each one of the canvas, which falls with this canvas place
    // onto a corner of its pixels.
    Grid(const PictureState& picture, QSizeF scale, QPointF corner = {});

    QRect rect() const { return {QPoint(), place.pictureSize}; }
    QRect grown(QRect part, int reach) const
    {
        return part.adjusted(-reach, -reach, reach, reach).intersected(rect());
    }
};
