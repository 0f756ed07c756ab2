#pragma once

#include "canvas/SceneLayer.h"

// The whole photograph while it is cropped. Its bounds are the photograph's pixels; it lies on the
// layer that turns pictures upright.
class KXOriginalImageLayer : public SceneLayer {
public:
    double fitScale() const; // points to a pixel that leave some room around it

    // Shows the middle of the crop rectangle (in fractions of the photograph) in the middle of the
    // view, and that rectangle upright.
    void validatePositioning(QRectF relativeCropRect, double cropRotation);
};
