#include "rendering/Grid.h"

#include "rendering/keys.h"

Grid Grid::fitting(const PictureState& picture, int longerSide)
{
    const QSize canvas = picture.canvasSize;
    const double scale
        = std::min(1.0, double(longerSide) / std::max(canvas.width(), canvas.height()));
    const double width = std::max(1.0, std::round(canvas.width() * scale));
    const double height = std::max(1.0, std::round(canvas.height() * scale));
    return Grid(picture, {width / canvas.width(), height / canvas.height()});
}

Grid::Grid(const PictureState& picture, QSizeF scale, QPointF corner)
{
    const auto rest = [](double x) { return std::ceil(x - 1e-6) - x; };
    const double restX = rest(corner.x() * scale.width()),
                 restY = rest(corner.y() * scale.height());
    const QSizeF canvas = picture.canvasSize;
    place.scale = std::sqrt(scale.width() * scale.height());
    place.pictureSize = {std::max(1, int(std::ceil(canvas.width() * scale.width() + restX - 1e-6))),
        std::max(1, int(std::ceil(canvas.height() * scale.height() + restY - 1e-6)))};
    const QSizeF cropped = picture.croppedSize();
    place.croppedSize = {cropped.width() * scale.width(), cropped.height() * scale.height()};
    toCanvas = QTransform::fromTranslate(-restX, -restY)
        * QTransform::fromScale(1 / scale.width(), 1 / scale.height());
    place.toCropped = toCanvas * picture.croppedFromCanvas()
        * QTransform::fromScale(scale.width(), scale.height());
    place.orientation = picture.orientation;
    key = joinedKeys(
        keyOf(toCanvas), keyOfAll(place.pictureSize.width(), place.pictureSize.height()));
}
