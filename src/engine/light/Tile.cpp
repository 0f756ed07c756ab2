#include "light/Tile.h"

#include "crop/upright.h"

Tile::Tile(QRect rect)
    : origin(rect.topLeft())
{
    for (cv::Mat& plane : planes)
        plane.create(rect.height(), rect.width(), CV_32FC1);
}

Tile Tile::inside(QRect rect) const
{
    Tile part;
    part.origin = rect.topLeft();
    const cv::Rect area(rect.x() - origin.x(), rect.y() - origin.y(), rect.width(), rect.height());
    for (int channel = 0; channel < 3; ++channel)
        part.planes[channel] = planes[channel](area);
    return part;
}

Tile Tile::clone() const
{
    Tile copy;
    copy.origin = origin;
    for (int channel = 0; channel < 3; ++channel)
        copy.planes[channel] = planes[channel].clone();
    return copy;
}

bool Place::isTurnOf(const Place& other) const
{
    const auto isMirrored
        = [](const Place& place) { return uprightFromStored(place.orientation).determinant() < 0; };
    return orientation != other.orientation && isMirrored(*this) == isMirrored(other);
}

Place Place::seen() const
{
    const QTransform turn = uprightFromStored(orientation);
    const QSizeF size = turn.mapRect(QRectF(QPointF(), croppedSize)).size();
    Place seen = *this;
    seen.croppedSize = size;
    seen.toCropped = toCropped
        * QTransform::fromTranslate(-croppedSize.width() / 2, -croppedSize.height() / 2) * turn
        * QTransform::fromTranslate(size.width() / 2, size.height() / 2);
    seen.orientation = 1;
    return seen;
}
