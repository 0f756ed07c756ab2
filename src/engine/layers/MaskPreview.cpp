#include "layers/MaskPreview.h"

#include "layers/MaskValues.h"
#include "light/forRows.h"
#include "pictures/KXImage.h"

#include <opencv2/imgproc.hpp>

static QSize wholePixels(QSizeF size) { return size.toSize().expandedTo({1, 1}); }

ShownRegion ShownRegion::lowRes(const PictureState& picture)
{
    const QSizeF size = picture.croppedSize();
    const double scale = std::min(1., smallSide / std::max(size.width(), size.height()));
    return {QRectF(QPointF(), size), wholePixels(size * scale)};
}

QTransform ShownRegion::toCanvas(const PictureState& picture) const
{
    const QSize pixels = wholePixels(size);
    const double top = picture.croppedSize().height() - region.y() - region.height();
    return QTransform::fromScale(region.width() / pixels.width(), region.height() / pixels.height())
        * QTransform::fromTranslate(region.x(), top) * picture.croppedFromCanvas().inverted();
}

QRectF ShownRegion::pixelsOf(QRect rectOfCanvas, const PictureState& picture) const
{
    if (region.isEmpty() || rectOfCanvas.isEmpty())
        return {};
    const QSize all = wholePixels(size);
    const QRect pixels = toCanvas(picture).inverted().mapRect(QRectF(rectOfCanvas)).toAlignedRect()
        & QRect(QPoint(), all);
    return QRectF(
        pixels.x(), all.height() - pixels.y() - pixels.height(), pixels.width(), pixels.height());
}

ShownRegion ShownRegion::part(QRectF pixels) const
{
    const QSize all = wholePixels(size);
    const QTransform toRegion
        = QTransform::fromScale(region.width() / all.width(), region.height() / all.height())
        * QTransform::fromTranslate(region.x(), region.y());
    return {toRegion.mapRect(pixels), pixels.size()};
}

// Out of an upright render of the mask, where the crop turns the picture.
static cv::Mat turned(const MaskState& mask, const QTransform& toCanvas, QSize size)
{
    const double scale = std::sqrt(std::abs(toCanvas.determinant()));
    const QTransform upright = QTransform::fromScale(scale, scale);
    const QTransform toUpright = toCanvas * upright.inverted();
    const QRect needed
        = toUpright.mapRect(QRectF(QPointF(), size)).toAlignedRect().adjusted(-1, -1, 1, 1);

    const QTransform t = QTransform::fromTranslate(0.5, 0.5) * toUpright
        * QTransform::fromTranslate(-needed.x() - 0.5, -needed.y() - 0.5);
    const cv::Matx23d places(t.m11(), t.m21(), t.dx(), t.m12(), t.m22(), t.dy());
    cv::Mat values;
    cv::warpAffine(maskValues(mask, needed, upright), values, places, {size.width(), size.height()},
        cv::INTER_LINEAR | cv::WARP_INVERSE_MAP, cv::BORDER_REPLICATE);
    return values;
}

static cv::Mat upright(const MaskState& mask, const QTransform& toCanvas, QSize size)
{
    cv::Mat values(size.height(), size.width(), CV_32FC1);
    forRows(size.height(), [&](int begin, int end) {
        cv::Mat rows = values.rowRange(begin, end);
        maskValues(mask, {0, begin, size.width(), end - begin}, toCanvas).copyTo(rows);
    });
    return values;
}

std::shared_ptr<KXImage> maskPreview(
    const MaskState& mask, const ShownRegion& shown, const PictureState& picture)
{
    const QSize size = wholePixels(shown.size);
    const QTransform toCanvas = shown.toCanvas(picture);
    const bool isUpright = toCanvas.type() <= QTransform::TxScale;
    return std::make_shared<KXImage>(
        isUpright ? upright(mask, toCanvas, size) : turned(mask, toCanvas, size),
        ColorProfile::working());
}

std::shared_ptr<KXImage> maskPicture(
    const MaskState& mask, const std::optional<HWNCropDescription>& crop, QSizeF box)
{
    PictureState picture;
    picture.canvasSize = mask.pixels.size();
    picture.crop = crop;
    const QSizeF seen = picture.croppedSize();
    return maskPreview(
        mask, {QRectF({}, seen), wholePixels(seen.scaled(box, Qt::KeepAspectRatio))}, picture);
}
