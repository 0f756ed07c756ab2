#include "layers/reducedPicture.h"

#include "pictures/Source.h"

KXImage::Ref reducedPicture(const Source& source, QSizeF box)
{
    const QSizeF full = source.info().size;
    const QSize size = full.scaled(box, Qt::KeepAspectRatio).toSize().expandedTo({1, 1});
    Tile tile(QRect({}, size));
    source.sample(
        tile, QTransform::fromScale(full.width() / size.width(), full.height() / size.height()));
    if (source.info().isSceneLight)
        forEachPixel(tile, [](Color light) { return closed(light); });
    cv::Mat pixels;
    cv::merge(tile.planes, pixels);
    return std::make_shared<KXImage>(pixels, ColorProfile::working());
}
