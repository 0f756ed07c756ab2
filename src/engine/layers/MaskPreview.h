#pragma once

#include "layers/PictureState.h"

class KXImage;

// A part of the shown picture, as the canvas asks for it: pixels of the cropped picture, y up, and
// in how many pixels they are shown.
struct ShownRegion {
    QRectF region;
    QSizeF size;

    static ShownRegion lowRes(const PictureState& picture); // all of it, longer side at most 1700

    QTransform toCanvas(const PictureState& picture) const; // between pixels, top left origin
    // The pixels that show this rectangle of the canvas, origin bottom left, and what they show.
    QRectF pixelsOf(QRect rectOfCanvas, const PictureState& picture) const;
    ShownRegion part(QRectF pixels) const;
};

// How a mask looks there, in one channel. Any thread.
std::shared_ptr<KXImage> maskPreview(
    const MaskState& mask, const ShownRegion& shown, const PictureState& picture);
// What the crop leaves of it, fitted into the box. Any thread.
std::shared_ptr<KXImage> maskPicture(
    const MaskState& mask, const std::optional<HWNCropDescription>& crop, QSizeF box);
