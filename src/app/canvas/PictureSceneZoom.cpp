#include "canvas/PictureScene.h"

#include "crop/upright.h"

static constexpr double animationSeconds = 0.2;

// ---- scales

// A place that is far too large is left to the smaller scales.
double PictureScene::fitScale() const
{
    const double ofPicture = m_croppedImageLayer.fitToContainerScale({});
    const QRectF place = m_crop.appropriateAffineTransform().mapRect(m_fittedPlace);
    return std::min(
        std::max(m_croppedImageLayer.fitToContainerScale(place), ofPicture / 4), maxScale);
}

QList<double> PictureScene::availableScales() const
{
    QList<double> scales{0.25, 0.5, 1, 2, 3, 6, 12, 24, 30};
    const double fitting = fitScale();
    if (fitting < scales.first())
        scales.prepend(fitting);
    for (int i = 0; m_placeAround && i < 2; ++i)
        scales.prepend(scales.first() / 2);
    return scales;
}

void PictureScene::setPlaceAround(std::function<QRectF()> place)
{
    m_placeAround = std::move(place);
    m_fittedPlace = {};
    if (hasPicture() && (m_isFit || imageScale() < minScale()))
        fitToContainer(false);
    delegate->didChangeZoom();
}

double PictureScene::minScale() const { return availableScales().first(); }

double PictureScene::shownScale() const
{
    if (!m_originalImageLayer.isHidden())
        return m_originalImageLayer.fitScale() * screenScale();
    return hasPicture() ? imageScale() : 1;
}

// A scale that is a hair beside a step, as after a pinch, counts as that step.
static constexpr double hair = 0.01;

void PictureScene::zoomIn()
{
    const QList<double> scales = availableScales();
    const auto next = std::ranges::upper_bound(scales, imageScale() + hair);
    scaleTo(next == scales.end() ? maxScale : *next, true);
}

void PictureScene::zoomOut()
{
    const QList<double> scales = availableScales();
    const auto next = std::ranges::lower_bound(scales, imageScale() - hair);
    scaleTo(next == scales.begin() ? scales.first() : *std::prev(next), true);
}

void PictureScene::zoomToPercentage(double percent) { scaleTo(percent / 100, true); }

void PictureScene::scaleBy(double factor, QPointF point)
{
    scaleTo(imageScale() * factor, false, point);
}

void PictureScene::smartZoom(QPointF point)
{
    if (isFit())
        scaleTo(1, true, point);
    else
        fitToScreen(true);
}

// ---- places

void PictureScene::fitToScreen(bool animated)
{
    m_fittedPlace = m_placeAround ? m_placeAround() : QRectF();
    if (hasPicture() && !(isFit() && qFuzzyCompare(imageScale(), fitScale())))
        fitToContainer(animated);
}

void PictureScene::fitToContainer(bool animated)
{
    m_isFit = true;
    moveTo(fitScale(), m_rotatingLayer.bounds().center(), animated);
}

// The place under the point stays there; without one, or beside the picture, the middle of the
// view.
void PictureScene::scaleTo(double scale, bool animated, std::optional<QPointF> about)
{
    if (!hasPicture())
        return;
    QPointF center = m_rotatingLayer.bounds().center();
    if (about && frameForImageVisiblePart().contains(*about))
        center = m_rotatingLayer.convertPoint(*about, &m_viewLayer);

    const double wanted = std::clamp(scale, minScale(), maxScale);
    m_isFit = qFuzzyCompare(wanted, fitScale());
    const QPointF fromCenter = m_croppedImageLayer.position() - center;
    moveTo(wanted, center + fromCenter * (wanted / imageScale()), animated);
}

void PictureScene::moveTo(double scale, QPointF position, bool animated)
{
    KXCroppedImageLayer& layer = m_croppedImageLayer;
    const QTransform shownTransform = layer.shownTransform();
    const QPointF shownPosition = layer.shownPosition();
    const bool zooms = scale != imageScale();

    for (KXPreviewLayerProtocol* rendering : renderings())
        rendering->setMagnificationFilterNearest(scale > 1);
    layer.setTransform(QTransform::fromScale(scale / screenScale(), scale / screenScale()));
    layer.setPosition(layer.newPosition(position));
    if (animated) {
        layer.animateTransform(shownTransform, animationSeconds);
        layer.animatePosition(shownPosition, animationSeconds);
    } else {
        layer.stopAnimations();
    }
    if (m_syncView) {
        m_syncView->m_isFit = m_isFit;
        m_syncView->moveTo(scale, position, animated);
    }
    if (zooms)
        delegate->didChangeZoom();
    if (zooms && !animated)
        delegate->didEndAnimation();
    regionDidChange();
}

// The picture lies on whole pixels of the screen. What a slow movement lacks to the next one waits
// for its next step; what is stopped by an edge is gone.
static QPointF restOfWay(QPointF missed, double pixelsToPoint)
{
    const auto rest = [pixelsToPoint](double way) {
        return std::abs(way) * pixelsToPoint < 0.5 + 1e-6 ? way : 0;
    };
    return {rest(missed.x()), rest(missed.y())};
}

bool PictureScene::moveBy(QPointF delta)
{
    if (!hasPicture())
        return false;
    const QPointF way = m_rotatingLayer.convertPoint(delta, &m_viewLayer)
        - m_rotatingLayer.convertPoint({}, &m_viewLayer);
    const QPointF before = m_croppedImageLayer.position();
    const QPointF wanted = before + way + m_restOfWay;
    moveTo(imageScale(), wanted, false);
    m_restOfWay = restOfWay(wanted - m_croppedImageLayer.position(), screenScale());
    return (m_croppedImageLayer.position() - before).manhattanLength() > 0.01;
}

// A mask at a new zoom would lie beside the small one that fills the rest of the view.
void PictureScene::regionDidChange()
{
    const Region now{croppedImageRegion(), croppedImageSize(), imageScale()};
    if (std::exchange(m_toldRegion, now) == now)
        return;
    m_hasMaskPreview = false;
    validateLayers();
    delegate->didUpdateRegion();
}

QRectF PictureScene::frameForImageVisiblePart() const
{
    return m_viewLayer.convertRect(m_croppedImageLayer.overlayerFrame(), &m_rotatingLayer);
}

// ---- points

QPointF PictureScene::transformPointToCroppedImageCoordinateSystem(QPointF point) const
{
    return m_croppedImageLayer.convertPoint(point, &m_viewLayer);
}

QPointF PictureScene::transformPointFromCroppedImageCoordinateSystem(QPointF point) const
{
    return m_viewLayer.convertPoint(point, &m_croppedImageLayer);
}

QPointF PictureScene::transformPointToImageCoordinateSystem(QPointF point) const
{
    return m_crop.appropriateAffineTransform().inverted().map(
        transformPointToCroppedImageCoordinateSystem(point));
}

QPointF PictureScene::transformPointFromImageCoordinateSystem(QPointF point) const
{
    return transformPointFromCroppedImageCoordinateSystem(
        m_crop.appropriateAffineTransform().map(point));
}

QTransform PictureScene::transformFromPhotograph() const
{
    return m_crop.appropriateAffineTransform() * m_croppedImageLayer.transformTo(&m_viewLayer);
}

static PictureScene::Frame upright(const PictureScene::Frame& stored, int orientation)
{
    const QTransform turn = uprightTransform(orientation);
    const QSizeF size = turn.mapRect(QRectF(QPointF(), stored.size)).size();
    return {size,
        QTransform::fromTranslate(-size.width() / 2, -size.height() / 2) * turn.inverted()
            * QTransform::fromTranslate(stored.size.width() / 2, stored.size.height() / 2)
            * stored.toView};
}

PictureScene::Frame PictureScene::seenPhotograph() const
{
    return upright(storedPhotograph(), m_orientation);
}

PictureScene::Frame PictureScene::seenPicture() const
{
    return upright({croppedSize(), m_croppedImageLayer.transformTo(&m_viewLayer)}, m_orientation);
}

QPointF PictureScene::relativePoint(QPointF point) const
{
    const QPointF place = transformPointToImageCoordinateSystem(point);
    return {place.x() / photographSize().width(), place.y() / photographSize().height()};
}

QRectF PictureScene::roiForPreviewCenteredAtLocation(QPointF point, QSizeF size) const
{
    if (!frameForImageVisiblePart().contains(point))
        return {};
    const QPointF place = transformPointToCroppedImageCoordinateSystem(point);
    return {std::floor(place.x() - (size.width() - 1) / 2),
        std::floor(place.y() - (size.height() - 1) / 2), size.width(), size.height()};
}
