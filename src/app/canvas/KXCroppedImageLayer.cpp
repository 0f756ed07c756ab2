#include "canvas/KXCroppedImageLayer.h"

#include "canvas/roomForPicture.h"

double KXCroppedImageLayer::fitToContainerScale(QRectF place) const
{
    if (bounds().isEmpty())
        return 1;
    const QRectF shown = bounds() | place;
    const QPointF center = bounds().center(); // which stays in the middle
    const double width = 2 * std::max(center.x() - shown.left(), shown.right() - center.x());
    const double height = 2 * std::max(center.y() - shown.top(), shown.bottom() - center.y());
    return scaleThatFits({width, height}, free().size()) * contentsScale;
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

namespace {

struct Side { // along one axis
    double low, high;
    double length() const { return high - low; }
};

} // namespace

// How far the picture has to move.
static double offsetInRoom(Side picture, Side room, Side free)
{
    const double rest = free.length() - picture.length();
    if (rest > 0) {
        const double margin = std::min(pictureMargin, rest / 2);
        const double middle = (room.length() - picture.length()) / 2;
        const double low = std::min(middle, free.high - margin - picture.length());
        return std::max(low, free.low + margin) - picture.low;
    }
    if (picture.low > free.low + pictureMargin)
        return free.low + pictureMargin - picture.low;
    if (free.high > picture.high + pictureMargin)
        return free.high - picture.high - pictureMargin;
    return 0;
}

QPointF KXCroppedImageLayer::offsetForFrame(QRectF frame) const
{
    const auto across = [](QRectF rect) { return Side{rect.left(), rect.right()}; };
    const auto along = [](QRectF rect) { return Side{rect.top(), rect.bottom()}; };
    return {offsetInRoom(across(frame), across(room()), across(free())),
        offsetInRoom(along(frame), along(room()), along(free()))};
}

// The corner lies on a pixel of the screen, else every pixel would show a mixture of two.
QPointF KXCroppedImageLayer::newPosition(QPointF wanted) const
{
    const QRectF there = frame().translated(wanted - position());
    const QPointF corner = (there.topLeft() + offsetForFrame(there)) * contentsScale;
    const QPointF whole(std::round(corner.x()), std::round(corner.y()));
    return wanted + whole / contentsScale - there.topLeft();
}

bool KXCroppedImageLayer::isImageMoveable() const { return !free().contains(frame()); }
