#include "canvas/PictureScene.h"

#include "canvas/KXPreviewLayer.h"
#include "crop/upright.h"
#include "pictures/KXImage.h"

#include <QPainter>

static KXImageViewDelegate nobody;

PictureScene::PictureScene(PreviewLayer previewLayer, PreviewLayer maskPreviewLayer)
    : delegate(&nobody)
    , m_previewLayer(std::move(previewLayer))
    , m_quickCompareLayer(std::make_unique<KXPreviewLayer>())
    , m_lowResMaskPreviewLayer(std::make_unique<KXPreviewLayer>())
    , m_maskPreviewLayer(std::move(maskPreviewLayer))
{
    m_viewLayer.addSublayer(&m_rotatingLayer);
    m_rotatingLayer.addSublayer(&m_originalImageLayer);
    m_rotatingLayer.addSublayer(&m_croppedImageLayer);
    for (KXPreviewLayerProtocol* layer : renderings())
        m_croppedImageLayer.addSublayer(layer);
    m_originalImageLayer.setHidden(true);
    validateLayers();

    m_viewLayer.needsDisplayBlock = [this](QRectF rect) {
        if (needsDisplayBlock)
            needsDisplayBlock(rect);
    };
    m_croppedImageLayer.animationDidStop = [this] { delegate->didEndAnimation(); };
}

std::array<KXPreviewLayerProtocol*, 4> PictureScene::renderings() const
{
    return {m_previewLayer.get(), m_quickCompareLayer.get(), m_lowResMaskPreviewLayer.get(),
        m_maskPreviewLayer.get()};
}

PictureScene::~PictureScene() { m_viewLayer.needsDisplayBlock = nullptr; }

// ---- the view

// What was in the middle of the view stays there, unless all of the picture is to be seen.
void PictureScene::changeRoom(const std::function<void()>& change, bool animated)
{
    const QPointF fromMiddle = m_croppedImageLayer.position() - m_rotatingLayer.bounds().center();
    change();
    m_rotatingLayer.setTransform(uprightTransform(m_orientation));
    m_rotatingLayer.setFrame(m_viewLayer.bounds());
    m_croppedImageLayer.uncovered = m_rotatingLayer.convertRect(
        m_viewLayer.bounds().adjusted(0, 0, 0, -m_coveredAbove), &m_viewLayer);
    showWholePhotograph();
    if (!m_originalImageLayer.isHidden())
        delegate->didChangeZoom();
    if (!hasPicture())
        return;
    if (m_isFit)
        fitToContainer(animated);
    else
        moveTo(imageScale(), m_rotatingLayer.bounds().center() + fromMiddle, animated);
}

void PictureScene::setSize(QSizeF size)
{
    changeRoom([&] { m_viewLayer.setFrame(QRectF(QPointF(), size)); });
}

void PictureScene::setCoveredAbove(double points)
{
    if (points == m_coveredAbove)
        return;
    if (m_syncView)
        m_syncView->setCoveredAbove(points);
    changeRoom([&] { m_coveredAbove = points; }, true);
}

void PictureScene::setOrientation(int orientation)
{
    if (orientation == m_orientation)
        return;
    changeRoom([&] { m_orientation = orientation; });
    if (m_syncView)
        m_syncView->setOrientation(orientation);
}

void PictureScene::setScreenScale(double pixelsToPoint)
{
    if (pixelsToPoint == screenScale())
        return;
    changeRoom([&] { m_croppedImageLayer.contentsScale = pixelsToPoint; });
    delegate->didChangeZoom();
}

void PictureScene::setScreenColors(const ScreenColors::Ref& screen)
{
    if (screen == m_screenColors)
        return;
    m_screenColors = screen;
    for (KXPreviewLayerProtocol* layer : renderings())
        layer->setScreenColors(screen);
    showBackground();
    showWholePhotograph();
    if (m_syncView)
        m_syncView->setScreenColors(screen);
}

void PictureScene::setSyncView(PictureScene* scene)
{
    m_syncView = scene;
    scene->setCoveredAbove(m_coveredAbove);
    scene->setOrientation(m_orientation);
    scene->setScreenColors(m_screenColors);
}

// ---- another picture

void PictureScene::configureForOriginalImageWithSize(QSizeF size)
{
    m_originalImageLayer.setContents({});
    m_originalImageLayer.setBounds(QRectF(QPointF(), size));
}

void PictureScene::configureForImage(
    const Image& image, QSizeF size, const HWNCropDescription& crop)
{
    if (!image || size.isEmpty())
        return;
    forgetPictures();
    m_crop = crop;
    m_croppedLowRes = image;
    showBackground();
    const bool hadPicture = hasPicture();
    m_croppedImageLayer.setBounds({0, 0, std::floor(size.width()), std::floor(size.height())});
    fitToContainer(false);
    if (!hadPicture) // now there is something to zoom, even if at the scale of the last one
        delegate->didChangeZoom();
}

void PictureScene::clear()
{
    forgetPictures();
    m_notCroppedLowRes = nullptr;
    m_originalImageLayer.setContents({});
    m_croppedImageLayer.setBounds({});
}

void PictureScene::forgetPictures()
{
    m_croppedLowRes = m_compareLowRes = m_quickCompareImage = nullptr;
    m_croppedImageLayer.setContents({});
    for (KXPreviewLayerProtocol* layer : renderings()) {
        layer->updateWithImage({});
        layer->setFrame({}); // covers nothing until it has another one
    }
    m_hasPreview = m_hasMaskPreview = m_hasLowResMaskPreview = false;
    m_toldRegion = {};
    validateLayers();
}

void PictureScene::setCropDescription(const HWNCropDescription& crop)
{
    m_crop = crop;
    placeWholePhotograph();
}

void PictureScene::placeWholePhotograph()
{
    const QSizeF size = photographSize();
    if (m_originalImageLayer.isHidden() || size.isEmpty())
        return;
    const QRectF crop = m_crop.cropRect();
    m_originalImageLayer.validatePositioning(
        {crop.x() / size.width(), crop.y() / size.height(), crop.width() / size.width(),
            crop.height() / size.height()},
        m_crop.rotation());
}

QRectF PictureScene::frameForCrop() const
{
    const QSizeF size = m_crop.cropRect().size() * m_originalImageLayer.fitScale();
    QRectF frame({}, m_orientation > 4 ? size.transposed() : size);
    frame.moveCenter(m_viewLayer.bounds().center());
    return frame;
}

void PictureScene::setShowsWholePhotograph(bool showsWhole)
{
    m_originalImageLayer.setHidden(!showsWhole);
    m_croppedImageLayer.setHidden(showsWhole);
    if (!showsWhole && hasPicture())
        fitToContainer(false);
    showWholePhotograph();
    delegate->didChangeZoom();
}

double PictureScene::longestSideOfWholePhotograph() const
{
    const QSizeF size = photographSize() * m_originalImageLayer.fitScale() * screenScale();
    return std::max(size.width(), size.height());
}

// No larger than it is seen, so that its lines stay smooth while it turns.
void PictureScene::showWholePhotograph()
{
    if (m_originalImageLayer.isHidden())
        return;
    const QImage image
        = m_notCroppedLowRes ? m_notCroppedLowRes->CGImage(m_screenColors) : QImage();
    const int side = int(std::ceil(longestSideOfWholePhotograph()));
    m_originalImageLayer.setContents(std::max(image.width(), image.height()) > side
            ? image.scaled(side, side, Qt::KeepAspectRatio, Qt::SmoothTransformation)
            : image);
    placeWholePhotograph();
}

// ---- renderings of the part that is seen

// A rendering belongs to a place of the picture: until the next one comes, it moves and grows with
// that place.
void PictureScene::showRendering(
    KXPreviewLayerProtocol& layer, bool& isThere, const Image& image, QRectF changedRect)
{
    if (!changedRect.isNull()) {
        if (isThere)
            layer.updateWithImage(image, changedRect);
        return;
    }
    layer.setFrame(croppedImageRegion());
    layer.updateWithImage(image);
    isThere = image != nullptr;
    validateLayers();
}

void PictureScene::setPreviewImage(const Image& image, QRectF changedRect)
{
    showRendering(*m_previewLayer, m_hasPreview, image, changedRect);
}

void PictureScene::setMaskPreview(const Image& image, QRectF changedRect)
{
    showRendering(*m_maskPreviewLayer, m_hasMaskPreview, image, changedRect);
}

void PictureScene::setQuickCompareImage(const Image& image)
{
    if (image == m_quickCompareImage)
        return;
    m_quickCompareImage = image;
    const QRectF region = croppedImageRegion();
    showWhenDecoded(m_quickCompareImage, [this, region] {
        m_quickCompareLayer->setFrame(region);
        m_quickCompareLayer->updateWithImage(m_quickCompareImage);
        validateLayers();
    });
}

// ---- small renderings of everything

// Off the main thread it becomes what the screen needs. A newer one wins, whichever is ready first.
void PictureScene::showWhenDecoded(const Image& member, std::function<void()> show)
{
    const Image image = member;
    if (!image)
        return;
    auto decoding = std::make_shared<KXOperation>(
        "decode", [image, screen = m_screenColors](KXOperation&) { image->CGImage(screen); });
    decoding->completionBlock = m_guard([&member, image, show = std::move(show)](KXOperation&) {
        if (member == image)
            show();
    });
    m_decoding.addOperation(std::move(decoding));
}

const PictureScene::Image& PictureScene::background() const
{
    return m_isCompareVisible && m_compareLowRes ? m_compareLowRes : m_croppedLowRes;
}

void PictureScene::showBackground()
{
    if (const Image& image = background())
        m_croppedImageLayer.setContents(image->CGImage(m_screenColors));
}

void PictureScene::showBackgroundWhenDecoded(const Image& member)
{
    showWhenDecoded(member, [this, &member] {
        if (member == background()) // the other one may still be on its way
            showBackground();
    });
}

void PictureScene::setProcessedCroppedLowRes(const Image& image)
{
    m_croppedLowRes = image;
    showBackgroundWhenDecoded(m_croppedLowRes);
}

void PictureScene::setCompareCroppedLowRes(const Image& image)
{
    m_compareLowRes = image;
    showBackgroundWhenDecoded(m_compareLowRes);
}

void PictureScene::setProcessedNotCroppedLowResImage(const Image& image)
{
    m_notCroppedLowRes = image;
    showWholePhotograph();
}

void PictureScene::updateLowResMaskPreview(const Image& image, QRectF changedRect)
{
    m_lowResMaskPreviewLayer->setFrame(m_croppedImageLayer.bounds());
    m_lowResMaskPreviewLayer->updateWithImage(image, changedRect);
    m_hasLowResMaskPreview = m_hasLowResMaskPreview || image;
    validateLayers();
}

// ---- what shows

void PictureScene::setCompareVisible(bool isVisible)
{
    if (std::exchange(m_isCompareVisible, isVisible) == isVisible)
        return;
    showBackground();
    validateLayers();
}

void PictureScene::setShowMask(bool showMask)
{
    m_showMask = showMask;
    validateLayers();
}

void PictureScene::validateLayers()
{
    const bool comparesHere = m_isCompareVisible && m_quickCompareImage;
    const bool previewsHere = m_hasPreview && !m_isCompareVisible;
    m_previewLayer->setHidden(!previewsHere);
    m_quickCompareLayer->setHidden(!comparesHere);
    const bool showsSharpMask = m_showMask && m_hasMaskPreview;
    m_maskPreviewLayer->setHidden(!showsSharpMask);
    m_lowResMaskPreviewLayer->setHidden(!m_showMask || showsSharpMask || !m_hasLowResMaskPreview);
    m_croppedImageLayer.coveredRegion = previewsHere ? m_previewLayer->frame()
        : comparesHere                               ? m_quickCompareLayer->frame()
                                                     : QRectF();
}

// To the lower right of the picture. Larger and larger frames, each a little darkness, add up. Only
// what is painted now and not hidden by the picture is filled, which saves most of the time.
static void paintShadow(QPainter& painter, QRectF view, QRectF picture)
{
    constexpr int reach = 10, shift = 4;
    const QRectF shadow = picture.translated(shift, -shift);
    const auto frame
        = [&](int distance) { return shadow.adjusted(-distance, -distance, distance, distance); };
    QRectF painted = view & frame(reach);
    if (painter.hasClipping())
        painted &= painter.clipBoundingRect();
    const QRegion places
        = QRegion(painted.toAlignedRect()) - picture.toAlignedRect().adjusted(2, 2, -2, -2);
    for (const QRect& place : places)
        for (int distance = reach; distance > 0; --distance)
            painter.fillRect(frame(distance) & place, QColor(0, 0, 0, 4 * (reach - distance)));
}

void PictureScene::paint(QPainter& painter) const
{
    if (!hasPicture())
        return;
    painter.save();
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    if (!m_originalImageLayer.isHidden()) {
        // Smooths the edges of the turned photograph, which the narrow strips of its frame don't
        // show. They are painted all the time.
        const QSizeF painted = painter.clipBoundingRect().size();
        painter.setRenderHint(
            QPainter::Antialiasing, std::min(painted.width(), painted.height()) > 2);
    }
    painter.setTransform(QTransform(1, 0, 0, -1, 0, m_viewLayer.bounds().height()), true);
    if (m_originalImageLayer.isHidden())
        paintShadow(painter, m_viewLayer.bounds(),
            m_viewLayer.convertRect(m_croppedImageLayer.shownFrame(), &m_rotatingLayer));
    m_viewLayer.paint(painter);
    painter.restore();
}
