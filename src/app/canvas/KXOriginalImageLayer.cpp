#include "canvas/KXOriginalImageLayer.h"

#include "canvas/roomForPicture.h"

double KXOriginalImageLayer::fitScale() const
{
    constexpr double besideFrame = 20; // to take hold of its edges, and to turn it
    if (bounds().isEmpty())
        return 0;
    return scaleThatFits(
        bounds().size(), superlayer()->bounds().size(), pictureMargin + besideFrame);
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
