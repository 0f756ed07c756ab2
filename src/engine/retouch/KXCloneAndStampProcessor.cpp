/*
 * Paints copies of a rendered picture onto itself and hands the changed parts to callbacks as
 * images. make() renders the canvas in the background, and the constructor takes the result both
 * as the untouched original and as the first state. A dab goes from updateAtRelativePoint()
 * through the current StampStroke into a copy of the picture, which keep() wraps in a new state
 * and showPart() renders for the canvas. Previews take the same way but don't reach keep().
 * beginStroke() has to come first, or dabs do nothing.
 */
#include "retouch/KXCloneAndStampProcessor.h"

#include "layers/KXLayer.h"
#include "notifications/KXNotification.h"
#include "pictures/PictureMemory.h"
#include "pictures/parts.h"
#include "rendering/KXVqrlService.h"
#include "rendering/Layout.h"
#include "retouch/resultLayer.h"
#include "time/threads.h"

// All of the canvas, at full size.
static Result<StampedPicture> wholePicture(const PictureState::Ref& picture)
try {
    const auto rendered
        = render({.picture = picture, .appliesCrop = false, .depth = 16, .needsFullPictures = true},
            sharedRenderCache());
    if (!rendered)
        return rendered.error();
    return StampedPicture((*rendered)->pixels());
} catch (const std::exception& error) { // the memory doesn't hold it
    return failureFrom(error);
}

void KXCloneAndStampProcessor::make(const PictureState::Ref& picture,
    std::function<void(const Result<std::shared_ptr<KXCloneAndStampProcessor>>&)> completion)
{
    performBackgroundBlock([=] { return wholePicture(picture); },
        [=](const Result<StampedPicture>& rendered) {
            if (!rendered)
                return completion(rendered.error());
            completion(std::make_shared<KXCloneAndStampProcessor>(picture, *rendered));
        });
}

KXCloneAndStampProcessor::KXCloneAndStampProcessor(
    PictureState::Ref picture, const StampedPicture& rendered)
    : m_picture(std::move(picture))
    , m_original(rendered)
{
    // picture() reads through m_state, so there has to be a state before anything else is called.
    keep(m_original);
}

// ---- points and history

void KXCloneAndStampProcessor::keep(const StampedPicture& picture)
{
    // A new state each time instead of a change to the current one, because historySnapshot()
    // hands out m_state itself and the history may still hold it. The points enter a state only
    // here.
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
    // weak_from_this() is empty unless a shared_ptr owns the processor, so this can't be done from
    // the constructor.
    if (m_historyManager)
        m_historyManager->setDelegate(weak_from_this());
}

void KXCloneAndStampProcessor::restoreHistorySnapshot(PictureState::Ref state)
{
    if (!state->cloning)
        return;
    // The stroke was begun on the picture that is being replaced. It is dropped here without
    // endStroke(), which would show a preview of the old state first. The previewed rectangle can
    // be forgotten as well, since showWhole() draws over it.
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
    // Erasing needs neither point: with no offset, each dab takes the original's pixels from its
    // own place.
    if (m_erases)
        return std::make_unique<StampStroke>(picture(), m_original, QPoint());
    if (m_clonePoint.isNull() || stampPoint.isNull())
        return nullptr;
    // Rounded below to whole pixels, so that the copy stays sharp.
    const QPointF way = m_clonePoint - stampPoint;
    // Points have y up but pixel rows count down, hence the minus. With the clone point at (100,
    // 200) and the stamp point at (40, 50) the way is (60, 150) and the offset (60, -150): 60
    // pixels to the right and 150 rows higher.
    return std::make_unique<StampStroke>(
        picture(), m_original.asStamp(), QPointF(way.x(), -way.y()).toPoint());
}

void KXCloneAndStampProcessor::beginStroke()
{
    // Ends a stroke that is still open, so that its preview is shown, and then takes the previewed
    // dab off the canvas.
    endStroke();
    cancelPreview();
    // May be null while no source is chosen. The notice is sent all the same, and the dabs that
    // follow are ignored.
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
    // Has to come before keep(): until then m_state is the picture before the stroke, which is
    // what historySnapshot() returns. Only the first dab that changes something gets here, so a
    // stroke without effect leaves no step and a long one leaves a single step.
    if (!std::exchange(m_strokeIsVisible, true) && m_historyManager)
        m_historyManager->willChange("Clone And Stamp: Brush Stroke");
    keep(changed);
    showPart(changed, touched);
}

void KXCloneAndStampProcessor::endStroke()
{
    m_stroke.reset();
    // Only a stroke that changed something brings a new small picture, and a second call does
    // nothing.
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
    // The changed picture started from picture(), without the former dab, so drawing the former
    // rectangle from it wipes that dab away. The second call then shows the new one.
    showPart(changed, former);
    showPart(changed, m_previewed);
}

void KXCloneAndStampProcessor::cancelPreview()
{
    // Without a preview the rectangle is empty and showPart() returns at once.
    showPart(picture(), std::exchange(m_previewed, {}));
}

// ---- what the canvas shows

// As the picture is rendered when the stamps are a layer of it.
KXImage::Ref KXCloneAndStampProcessor::rendered(
    const StampedPicture& picture, const ShownRegion& shown) const
{
    // At least one pixel each way, so that a size that rounds to zero still gives a valid image.
    const QRect all(QPoint(), shown.size.toSize().expandedTo({1, 1}));
    const Layout layout(*m_picture, {.region = shown.region, .size = all.size()});
    cv::Mat pixels(all.height(), all.width(), CV_32FC3);
    forEachPart(all, 0, {}, [&](QRect part) {
        // The layout asks for the pixels it needs, and they come from the stamped picture instead
        // of the photograph.
        const Tile tile = layout.result(
            part, [&](QRect needed) { return picture.sampled(needed, layout.grid.toCanvas); });
        cv::Mat target = pixels(cv::Rect(part.x(), part.y(), part.width(), part.height()));
        // cv::merge() fills this view in place only while size and type agree, which takes three
        // float planes as large as the part. Otherwise it would allocate a matrix of its own and
        // the part would stay unset.
        cv::merge(tile.planes.data(), tile.planes.size(), target);
    });
    return std::make_shared<KXImage>(pixels, ColorProfile::working());
}

void KXCloneAndStampProcessor::showWhole() const
{
    if (const auto show = m_showResult; show && !m_shown.region.isEmpty())
        show(rendered(picture(), m_shown), m_shown.size, m_shown.region, {});
}

void KXCloneAndStampProcessor::showPart(const StampedPicture& picture, QRect changed) const
{
    const auto show = m_showResult; // a copy: the receiver may replace it
    if (!show || changed.isEmpty() || m_shown.size.isEmpty())
        return;
    const double step = m_shown.region.width() / m_shown.size.width();
    // Counted in canvas pixels, where step is how many of them make one shown pixel. A region 4000
    // wide shown in 1000 pixels has step 4 and a reach of 22; at full size the reach is 7.
    const int reach = int(std::ceil(5 * step)) + 2; // as far as sharp pixels see, also in a turn
    const QRectF pixels
        = m_shown.pixelsOf(changed.adjusted(-reach, -reach, reach, reach), *m_picture);
    if (!pixels.isEmpty())
        show(rendered(picture, m_shown.part(pixels)), m_shown.size, m_shown.region, pixels);
}

void KXCloneAndStampProcessor::showPreview() const
{
    if (const auto show = m_showPreview)
        show(rendered(picture(), ShownRegion::lowRes(*m_picture)));
}

void KXCloneAndStampProcessor::updateResult()
{
    showWhole();
    // An earlier render of the original is out of date now. A stopped source stays stopped, so the
    // next render needs a fresh one.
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
            // The size and region are those of the request, since m_shown may have changed by the
            // time the answer comes. The callback is the one set at that moment.
            if (const auto show = m_showOriginal; show && answer.image)
                show(answer.image, shown.size, shown.region);
        });
}

// ---- the result

static Result<std::shared_ptr<KXLayer>> layerWithStamps(
    const StampedPicture& stamped, const StampedPicture& original, const QString& path)
try {
    PictureFile file;
    file.pixels = stamped.stamps(original);
    file.info.size = stamped.size();
    file.profile = ColorProfile::working();
    return layerWithPicture(std::move(file), path);
} catch (const std::exception& error) {
    return failureFrom(error);
}

void KXCloneAndStampProcessor::createResultingLayerWithCompletion(
    std::function<void(const Result<std::shared_ptr<KXLayer>>&)> completion) const
{
    // The path is asked for before the work moves to the background. The block gets its own path
    // and pictures and doesn't use the processor, so later dabs don't get into the layer.
    const QString path
        = m_historyManager ? m_historyManager->newTexturePathWithExtension("tif") : QString();
    performBackgroundBlock(
        [path, stamped = picture(), original = m_original] {
            return layerWithStamps(stamped, original, path);
        },
        std::move(completion));
}
