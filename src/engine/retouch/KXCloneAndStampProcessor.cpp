#include "retouch/KXCloneAndStampProcessor.h"

#include "layers/KXLayer.h"
#include "notifications/KXNotification.h"
#include "pictures/parts.h"
#include "rendering/KXVqrlService.h"
#include "retouch/resultLayer.h"
#include "time/threads.h"

// Leads from the cropped picture, whose sides may be fractions, to whole pixels. They lie like
// those of a layer that fills the cropped picture. Both with y up.
static QTransform pixelsFromCropped(QSizeF cropped)
{
    const QSizeF pixels = cropped.toSize();
    const double scale
        = std::min(pixels.width() / cropped.width(), pixels.height() / cropped.height());
    return QTransform::fromTranslate(-cropped.width() / 2, -cropped.height() / 2)
        * QTransform::fromScale(scale, scale)
        * QTransform::fromTranslate(pixels.width() / 2, pixels.height() / 2);
}

// At full size; nothing when there is no picture.
static std::optional<StampedPicture> croppedPicture(const PictureState::Ref& picture)
{
    const QSizeF cropped = picture->croppedSize();
    if (cropped.isEmpty())
        return {};
    const QRectF pixels(QPointF(), cropped.toSize());
    const auto rendered
        = render({.picture = picture,
                     .region = pixelsFromCropped(cropped).inverted().mapRect(pixels),
                     .size = cropped.toSize(),
                     .depth = 16},
            sharedRenderCache());
    return rendered ? std::optional(StampedPicture((*rendered)->pixels())) : std::nullopt;
}

void KXCloneAndStampProcessor::make(const PictureState::Ref& picture,
    const std::weak_ptr<KXHistoryManager>& historyOfPicture,
    std::function<void(std::shared_ptr<KXCloneAndStampProcessor>)> completion)
{
    performBackgroundBlock([=] { return croppedPicture(picture); },
        [=](const std::optional<StampedPicture>& rendered) {
            completion(rendered ? std::make_shared<KXCloneAndStampProcessor>(
                           picture, *rendered, historyOfPicture)
                                : nullptr);
        });
}

KXCloneAndStampProcessor::KXCloneAndStampProcessor(PictureState::Ref picture,
    const StampedPicture& rendered, std::weak_ptr<KXHistoryManager> historyOfPicture)
    : m_picture(std::move(picture))
    , m_original(rendered)
    , m_toPixels(pixelsFromCropped(m_picture->croppedSize()))
    , m_historyOfPicture(std::move(historyOfPicture))
{
    keep(m_original);
}

// ---- points and history

void KXCloneAndStampProcessor::keep(const StampedPicture& picture)
{
    auto state = std::make_shared<PictureState>();
    state->cloning
        = std::make_shared<const CloneState>(CloneState{picture, m_clonePoint, m_stampPoint});
    m_state = std::move(state);
}

void KXCloneAndStampProcessor::setClonePoint(QPointF point)
{
    m_clonePoint = point;
    if (!std::exchange(m_stampPoint, {}).isNull()) // first: observers go by the last notice
        postNotificationName(KXCloneAndStampStampPointUpdated, this);
    postNotificationName(KXCloneAndStampClonePointUpdated, this);
}

void KXCloneAndStampProcessor::setStampPoint(QPointF point)
{
    m_stampPoint = point;
    postNotificationName(KXCloneAndStampStampPointUpdated, this);
}

void KXCloneAndStampProcessor::setHistoryManager(std::shared_ptr<KXHistoryManager> manager)
{
    m_historyManager = std::move(manager);
    if (m_historyManager)
        m_historyManager->setDelegate(weak_from_this());
}

void KXCloneAndStampProcessor::restoreHistorySnapshot(PictureState::Ref state)
{
    if (!state->cloning)
        return;
    m_stroke.reset();
    m_strokeIsVisible = false;
    m_previewed = {};
    m_state = std::move(state);
    m_clonePoint = m_state->cloning->clonePoint;
    m_stampPoint = m_state->cloning->stampPoint;
    postNotificationName(KXCloneAndStampClonePointUpdated, this);
    postNotificationName(KXCloneAndStampStampPointUpdated, this);
    postNotificationName(KXCloneAndStampHistoryUpdated, this);
    showWhole();
    showPreview();
}

// ---- strokes

// None when the source isn't chosen yet.
std::unique_ptr<StampStroke> KXCloneAndStampProcessor::strokeFrom(QPointF stampPoint) const
{
    if (m_erases)
        return std::make_unique<StampStroke>(picture(), m_original, QPoint());
    if (m_clonePoint.isNull() || stampPoint.isNull())
        return nullptr;
    // Rounded below to whole pixels, so that the copy stays sharp.
    const QPointF way = m_clonePoint - stampPoint;
    return std::make_unique<StampStroke>(
        picture(), m_original.asStamp(), QPointF(way.x(), -way.y()).toPoint());
}

void KXCloneAndStampProcessor::beginStroke()
{
    endStroke();
    cancelPreview();
    m_stroke = strokeFrom(m_stampPoint);
    postNotificationName(KXCloneAndStampBeginDraw, this);
}

void KXCloneAndStampProcessor::updateAtRelativePoint(
    QPointF point, double relativeBrushRadius, double opacity, double softness)
{
    const auto dab
        = dabAtRelativePoint(point, relativeBrushRadius, opacity, softness, m_original.size());
    if (!m_stroke || !dab)
        return;
    StampedPicture changed = picture();
    const QRect touched = m_stroke->add(*dab, changed);
    if (touched.isEmpty())
        return;
    if (!std::exchange(m_strokeIsVisible, true) && m_historyManager)
        m_historyManager->willChange("Clone And Stamp: Brush Stroke");
    keep(changed);
    showPart(changed, touched);
}

void KXCloneAndStampProcessor::endStroke()
{
    m_stroke.reset();
    if (std::exchange(m_strokeIsVisible, false))
        showPreview();
}

void KXCloneAndStampProcessor::previewAtRelativePoint(
    QPointF point, double relativeBrushRadius, double opacity, double softness)
{
    const auto dab
        = dabAtRelativePoint(point, relativeBrushRadius, opacity, softness, m_original.size());
    // Without a stamp point, a click at the pointer would choose it.
    const QPointF pointer(point.x() * canvasSize().width(), point.y() * canvasSize().height());
    const auto stroke = strokeFrom(m_stampPoint.isNull() ? pointer : m_stampPoint);
    if (!dab || !stroke)
        return cancelPreview();

    StampedPicture changed = picture();
    const QRect former = std::exchange(m_previewed, stroke->add(*dab, changed));
    showPart(changed, former);
    showPart(changed, m_previewed);
}

void KXCloneAndStampProcessor::cancelPreview()
{
    showPart(picture(), std::exchange(m_previewed, {}));
}

// ---- what the canvas shows

ShownRegion KXCloneAndStampProcessor::shownPixels() const
{
    return {m_toPixels.mapRect(m_shown.region), m_shown.size};
}

static PictureState frameOf(const StampedPicture& picture)
{
    PictureState frame;
    frame.canvasSize = picture.size();
    return frame;
}

static KXImage::Ref rendered(const StampedPicture& picture, const ShownRegion& shown)
{
    const QRect all(QPoint(), shown.size.toSize().expandedTo({1, 1}));
    const QTransform toPicture = shown.toCanvas(frameOf(picture));
    cv::Mat pixels(all.height(), all.width(), CV_32FC3);
    forEachPart(all, 0, {}, [&](QRect part) {
        const Tile tile = picture.sampled(part, toPicture);
        cv::Mat target = pixels(cv::Rect(part.x(), part.y(), part.width(), part.height()));
        cv::merge(tile.planes.data(), tile.planes.size(), target);
    });
    return std::make_shared<KXImage>(pixels, ColorProfile::working());
}

void KXCloneAndStampProcessor::showWhole() const
{
    if (const auto show = m_showResult; show && !m_shown.region.isEmpty())
        show(rendered(picture(), shownPixels()), m_shown.size, m_shown.region, {});
}

void KXCloneAndStampProcessor::showPart(const StampedPicture& picture, QRect changed) const
{
    const auto show = m_showResult; // a copy: the receiver may replace it
    if (!show || changed.isEmpty() || m_shown.size.isEmpty())
        return;
    const ShownRegion shown = shownPixels();
    const double step = shown.region.width() / shown.size.width();
    const int reach = int(std::ceil(3 * step)) + 2; // as far as sharp pixels see
    const QRectF pixels
        = shown.pixelsOf(changed.adjusted(-reach, -reach, reach, reach), frameOf(picture));
    if (!pixels.isEmpty())
        show(rendered(picture, shown.part(pixels)), m_shown.size, m_shown.region, pixels);
}

void KXCloneAndStampProcessor::showPreview() const
{
    if (const auto show = m_showPreview)
        show(rendered(picture(), ShownRegion::lowRes(frameOf(picture()))));
}

void KXCloneAndStampProcessor::updateResult()
{
    showWhole();
    m_originalStop.request_stop();
    m_originalStop = {};
    if (!m_showOriginal || m_shown.region.isEmpty())
        return;
    m_renders.add({.picture = m_picture,
                      .region = m_shown.region,
                      .size = m_shown.size.toSize().expandedTo({1, 1}),
                      .content = Program::Photograph,
                      .stop = m_originalStop.get_token()},
        [this, shown = m_shown](const RenderAnswer& answer) {
            if (const auto show = m_showOriginal; show && answer.image)
                show(answer.image, shown.size, shown.region);
        });
}

// ---- the result

static std::shared_ptr<KXLayer> layerWithStamps(cv::Mat pixels, const QString& path)
{
    PictureFile file;
    file.info.size = {pixels.cols, pixels.rows};
    file.pixels = std::move(pixels);
    file.profile = ColorProfile::working();
    const auto layer = layerWithPicture(std::move(file), path).value_or(nullptr);
    if (layer)
        layer->developLayer(); // there from the beginning, so that no step of the history lacks it
    return layer;
}

void KXCloneAndStampProcessor::createResultingLayerWithCompletion(
    std::function<void(std::shared_ptr<KXLayer>)> completion) const
{
    const auto history = m_historyOfPicture.lock();
    const QString path = history ? history->newTexturePathWithExtension("tif") : QString();
    performBackgroundBlock(
        [path, stamped = picture(), original = m_original] {
            return stamped.hasStamps() ? layerWithStamps(stamped.stamps(original), path) : nullptr;
        },
        std::move(completion));
}
