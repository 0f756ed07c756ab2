#include "processor/KXImageProcessor.h"
#include "processor/Originals.h"

#include "notifications/KXNotification.h"

static constexpr double lowResSide = 1700;

// The size for previews. Small pictures keep theirs.
static QSize lowResSize(QSizeF size)
{
    const double scale = std::min(1.0, lowResSide / std::max(size.width(), size.height()));
    return (size * scale).toSize().expandedTo(QSize(1, 1));
}

static QSize wholePixels(QSizeF size)
{
    return QSize(qRound(size.width()), qRound(size.height())).expandedTo(QSize(1, 1));
}

double KXImageProcessor::lowResScale() const
{
    return std::min(1.0, lowResSide / std::max(m_canvasSize.width(), m_canvasSize.height()));
}

RenderRequest KXImageProcessor::requestFor(QRectF region, QSizeF size) const
{
    RenderRequest request;
    request.region = region;
    request.size = wholePixels(size);
    request.marksHighlights = m_showHotPixels;
    request.marksShadows = m_showColdPixels;
    request.overlayPixelsType = m_overlayPixelsType;
    if (m_lowResMode)
        request.largestScale = lowResScale();
    if (m_quickPreviewMode)
        request.largestScale
            = std::min(request.largestScale, 0.5 * request.size.width() / region.width());
    return request;
}

void KXImageProcessor::process(RenderJob job, QRectF rect, QSizeF size, bool async, Done done)
{
    job.picture = state();
    job.usesCache = job.usesCache && !m_exportMode;
    const auto answer = [rect, size, done = std::move(done)](const RenderAnswer& result) {
        if (done)
            done(result.image, result.thumbnail, result.original, rect, size, result.reason);
    };
    if (!async)
        return answer(m_renders->run(job));

    if (m_runningRenders++ == 0)
        post(KXImageProcessorDidStartProcessingNotification);
    const std::weak_ptr<KXImageProcessor> self = weak_from_this();
    m_renders->add(std::move(job), [self, answer](const RenderAnswer& result) {
        answer(result);
        const auto processor = self.lock();
        if (!processor)
            return;
        if (--processor->m_runningRenders == 0)
            processor->post(KXImageProcessorDidEndProcessingNotification);
        processor->post(kKXImageProcessorDidUpdate);
    });
}

void KXImageProcessor::processImageRect(
    QRectF rect, QSizeF fitSize, bool obtainOriginalRoi, bool async, Done done)
{
    process(
        {.picture = {}, .request = requestFor(rect, fitSize), .wantsOriginal = obtainOriginalRoi},
        rect, fitSize, async, std::move(done));
}

void KXImageProcessor::processImageRect(QRectF rect, QSizeF fitSize, bool async, Done done)
{
    processImageRect(rect, fitSize, false, async, std::move(done));
}

void KXImageProcessor::processLowResAndClampResultWithCompletionHandler(Done done)
{
    const QRectF all(QPointF(), imageSize());
    RenderJob job{.picture = {}, .request = requestFor(all, lowResSize(imageSize()))};
    job.request.isClamped = true;
    job.wantsOriginal = true;
    const QSizeF size = job.request.size;
    process(std::move(job), all, size, true, std::move(done));
}

void KXImageProcessor::processOriginalLowResAndClampResultWithCompletionHandler(Done done)
{
    const QRectF all(QPointF(), m_canvasSize);
    RenderJob job{.picture = {}, .request = requestFor(all, lowResSize(m_canvasSize))};
    job.request.isClamped = true;
    job.request.appliesCrop = false;
    job.wantsOriginal = true;
    const QSizeF size = job.request.size;
    process(std::move(job), all, size, true, std::move(done));
}

void KXImageProcessor::processLowResWithCompletionHandler(Done done)
{
    const QRectF all(QPointF(), imageSize());
    const QSizeF size = lowResSize(imageSize());
    process({.picture = {}, .request = requestFor(all, size)}, all, size, true, std::move(done));
}

void KXImageProcessor::processFullSizeImageWithColorspace(int colorSpace, QSizeF newSize, int depth,
    bool, bool disableHotPixels, bool disableColdPixels, bool disableCache, bool async, Done done)
{
    const QRectF all(QPointF(), imageSize());
    const QSizeF size = newSize.isEmpty() ? imageSize() : newSize.boundedTo(imageSize());
    RenderJob job{.picture = {}, .request = requestFor(all, size)};
    job.request.largestScale = 1;
    job.request.colorSpace = colorSpace;
    job.request.depth = depth;
    job.request.marksHighlights &= !disableHotPixels;
    job.request.marksShadows &= !disableColdPixels;
    job.request.overlayPixelsType = NoPixels;
    job.wantsThumbnail = false;
    job.usesCache = !disableCache;
    process(std::move(job), all, newSize, async, std::move(done));
}

void KXImageProcessor::processFullSizeImageWithColorspace(int colorSpace, QSizeF newSize, int depth,
    bool disableShowMask, bool disableHotPixels, bool disableColdPixels, bool disableCache,
    Done done)
{
    processFullSizeImageWithColorspace(colorSpace, newSize, depth, disableShowMask,
        disableHotPixels, disableColdPixels, disableCache, true, std::move(done));
}

void KXImageProcessor::processFullSizeImageWithColorspace(int colorSpace, int depth, Done done)
{
    processFullSizeImageWithColorspace(
        colorSpace, imageSize(), depth, true, true, true, true, std::move(done));
}

void KXImageProcessor::processImageWithParams(const KXIPProcessParams& params, Done done)
{
    RenderJob job{.picture = {}, .request = requestFor(params.rect, params.fitSize)};
    job.request.appliesCrop = params.applyCrop;
    job.request.isClamped = params.clampResult;
    job.usesCache = !params.disableCache;
    process(std::move(job), params.rect, params.fitSize, params.async, std::move(done));
}

void KXImageProcessor::renderPatch(
    QRectF region, QSizeF size, bool lowRes, std::function<void(Image)> answer)
{
    RenderJob job{.picture = {}, .request = requestFor(region, size)};
    job.wantsThumbnail = false;
    if (lowRes)
        job.request.largestScale = std::min(job.request.largestScale, lowResScale());
    process(std::move(job), region, size, true,
        [answer = std::move(answer)](const Image& image, const Image&, const Image&, QRectF, QSizeF,
            const QString&) { answer(image); });
}

// Null when it is no filter of this picture.
static PictureState::Ref pictureBefore(const PictureState& picture, quint64 filter)
{
    for (size_t i = 0; i < picture.layers.size(); ++i) {
        const auto& filters = picture.layers[i]->subLayers;
        const auto found = std::ranges::find(filters, filter, &LayerState::id);
        if (found == filters.end())
            continue;
        const auto layer = std::make_shared<LayerState>(*picture.layers[i]);
        layer->subLayers.assign(filters.begin(), found);
        layer->isEnabled = true;
        layer->amount = layer->effectsAmount = 1; // its filters are mixed in when all have worked
        layer->blendMode = "Normal";
        layer->mask = std::make_shared<MaskState>();
        const auto before = std::make_shared<PictureState>(picture);
        before->layers.resize(i);
        before->layers.push_back(layer);
        return before;
    }
    return nullptr;
}

void KXImageProcessor::processInputOfFilter(
    const Layer& filter, std::function<void(Image input)> done)
{
    const auto before = filter ? pictureBefore(*state(), filter->id()) : nullptr;
    if (!before)
        return callLater(0, [done] { done(nullptr); });
    if (!m_inputRenders)
        m_inputRenders = std::make_unique<RenderQueue>(RenderQueue::Background);
    m_inputRenders->add({.picture = before, .request = {}, .wantsImage = false},
        [done](const RenderAnswer& answer) { done(answer.thumbnail); });
}

// ---- the unprocessed picture

PictureState::Ref KXImageProcessor::untouchedPicture(const Source::Ref& source)
{
    const auto layer = std::make_shared<LayerState>();
    layer->mask = std::make_shared<MaskState>();
    layer->source = source;
    const auto picture = std::make_shared<PictureState>();
    picture->layers = {layer};
    picture->orientation = source->info().orientation;
    picture->canvasSize = source->info().size;
    return picture;
}

KXImageProcessor::Image KXImageProcessor::renderNow(
    PictureState::Ref state, Program::Content content, bool appliesCrop) const
{
    const QSizeF size = appliesCrop ? state->croppedSize() : QSizeF(state->canvasSize);
    RenderJob job;
    job.picture = std::move(state);
    job.request.region = QRectF(QPointF(), size);
    job.request.size = lowResSize(size);
    job.request.isClamped = true;
    job.request.appliesCrop = appliesCrop;
    job.request.content = content;
    job.wantsThumbnail = false;
    return m_renders->run(job).image;
}

// Renders the middle exposure with the crop of the merged picture.
KXImageProcessor::Image KXImageProcessor::renderMiddle(
    const PictureState& merged, const Source::Ref& middle) const
{
    const auto picture = std::make_shared<PictureState>(merged);
    picture->layers = untouchedPicture(middle)->layers;
    picture->activeLayer = 0;
    return renderNow(picture, Program::Photograph, true);
}

KXImageProcessor::Image KXImageProcessor::originalLowResImage()
{
    if (!m_originals->whole && isLoaded())
        m_originals->whole = renderNow(state(), Program::Photograph, false);
    return m_originals->whole;
}

KXImageProcessor::Image KXImageProcessor::originalCroppedLowResImage()
{
    if (!m_crop || m_crop->isIdentity())
        return originalLowResImage();
    if (!m_originals->cropped && isLoaded())
        m_originals->cropped = renderNow(state(), Program::Photograph, true);
    return m_originals->cropped;
}

KXImageProcessor::Image KXImageProcessor::originalCroppedImageForCompare()
{
    if (!m_middle || !isLoaded())
        return originalCroppedLowResImage();
    if (!m_originals->croppedMiddle)
        m_originals->croppedMiddle = renderMiddle(*state(), m_middle);
    return m_originals->croppedMiddle;
}
