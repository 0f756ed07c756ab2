#include "layers/reducedPicture.h"

#include "picturefiles/Source.h"

KXImage::Ref reducedPicture(const Source& source, QSizeF box)
{
    const QSizeF full = source.info().size;
    Tile tile = source.reduced(full.scaled(box, Qt::KeepAspectRatio).toSize().expandedTo({1, 1}));
    if (source.info().isSceneLight)
        forEachPixel(tile, [](Color light) { return closed(light); });
    cv::Mat pixels;
    cv::merge(tile.planes, pixels);
    return std::make_shared<KXImage>(pixels, ColorProfile::working());
}
