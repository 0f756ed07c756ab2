#include "canvas/KXOriginalImageLayer.h"

#include "canvas/roomForPicture.h"

double KXOriginalImageLayer::fitScale() const
{
    return bounds().isEmpty() ? 0 : scaleThatFits(bounds().size(), superlayer()->bounds().size());
}

void KXOriginalImageLayer::validatePositioning(QRectF relativeCropRect, double cropRotation)
{
    if (contents().isNull())
        return;
    setAnchorPoint(relativeCropRect.center());
    setPosition(superlayer()->bounds().center());
    const double scale = fitScale();
    setTransform(QTransform::fromScale(scale, scale).rotateRadians(-cropRotation));
}
