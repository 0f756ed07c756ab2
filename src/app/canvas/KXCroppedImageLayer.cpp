#include "canvas/KXCroppedImageLayer.h"

#include "canvas/roomForPicture.h"

double KXCroppedImageLayer::fitToContainerScale() const
{
    return bounds().isEmpty() ? 1 : scaleThatFits(bounds().size(), room().size()) * contentsScale;
}

// ---- what is seen

QRectF KXCroppedImageLayer::overlayerFrame() const
{
    const QRectF seen = frame() & room();
    const auto pixels = [this](double length) { return length * contentsScale; };
    const QPointF corner(std::round(pixels(seen.x())), std::round(pixels(seen.y())));
    const QSizeF size(
        std::ceil(pixels(seen.width()) - 1e-6), std::ceil(pixels(seen.height()) - 1e-6));
    return {corner / contentsScale, size / contentsScale};
}

// Sums of positions are not exact: a hair beside a pixel must not count as the next one.
static QRectF withoutHairs(QRectF rect)
{
    const auto clean
        = [](double x) { return std::abs(x - std::round(x)) < 1e-6 ? std::round(x) : x; };
    return {QPointF(clean(rect.left()), clean(rect.top())),
        QPointF(clean(rect.right()), clean(rect.bottom()))};
}

// Magnified pixels are rendered whole; of a reduced picture just what the screen's pixels need.
QRectF KXCroppedImageLayer::visibleRegion() const
{
    if (room().contains(frame()))
        return bounds();
    const QRectF seen = withoutHairs(convertRect(overlayerFrame(), superlayer()));
    const bool isMagnified = currentScale() * contentsScale > 1;
    return (isMagnified ? QRectF(seen.toAlignedRect()) : seen) & bounds();
}

QSizeF KXCroppedImageLayer::visibleSize() const
{
    const QSizeF screen = overlayerFrame().size() * contentsScale;
    const QSizeF region = visibleRegion().size();
    if (screen.width() <= region.width() && screen.height() <= region.height())
        return screen;
    return {std::round(region.width()), std::round(region.height())};
}

double KXCroppedImageLayer::visibleSizeScale() const
{
    const double rendered = visibleSize().width();
    return rendered > 0 ? overlayerFrame().width() * contentsScale / rendered : 1;
}

void KXCroppedImageLayer::draw(QPainter& painter) const
{
    if (isAnimating() || !coveredRegion.contains(visibleRegion()))
        SceneLayer::draw(painter);
}

// ---- where it may be

// Along one axis: how far a side from low to high has to move.
static double offsetInRoom(double low, double high, double room)
{
    if (high - low < room)
        return (room - (high - low)) / 2 - low;
    if (low > pictureMargin)
        return pictureMargin - low;
    if (room > high + pictureMargin)
        return room - high - pictureMargin;
    return 0;
}

QPointF KXCroppedImageLayer::offsetForFrame(QRectF frame) const
{
    return {offsetInRoom(frame.left(), frame.right(), room().width()),
        offsetInRoom(frame.top(), frame.bottom(), room().height())};
}

// The corner lies on a pixel of the screen, else every pixel would show a mixture of two.
QPointF KXCroppedImageLayer::newPosition(QPointF wanted) const
{
    const QRectF there = frame().translated(wanted - position());
    const QPointF corner = (there.topLeft() + offsetForFrame(there)) * contentsScale;
    const QPointF whole(std::round(corner.x()), std::round(corner.y()));
    return wanted + whole / contentsScale - there.topLeft();
}

bool KXCroppedImageLayer::isImageMoveable() const { return !room().contains(frame()); }
