#include "processor/KXImageProcessor.h"
#include "processor/Originals.h"

#include "layers/KXMask.h"
#include "time/KXDelayedCall.h"

#include <tbb/parallel_for.h>

// Layers of its own, in the same order and with the same index paths.
void KXImageProcessor::adopt(const PictureState& state)
{
    m_canvasSize = state.canvasSize;
    m_orientation = state.orientation;
    m_crop = state.crop;
    for (const LayerState::Ref& layer : state.layers) {
        m_layers.push_back(std::make_shared<KXLayer>(layer));
        m_layers.back()->setOwner(this);
    }
    m_layerCount = m_layers.size();
    m_activeLayer = m_layers.empty() ? nullptr : m_layers[state.activeLayer];
}

KXImageProcessor::Processor KXImageProcessor::makeCopy(bool workInBackground) const
{
    return makeCopy(*state(), workInBackground);
}

KXImageProcessor::Processor KXImageProcessor::makeCopy(
    const PictureState& picture, bool workInBackground) const
{
    const auto copy = std::make_shared<KXImageProcessor>();
    copy->m_notifies = false;
    copy->m_isCopy = true;
    copy->m_loadedImageState = m_loadedImageState.load();
    copy->m_exifInfo = m_exifInfo;
    copy->m_path = m_path;
    copy->adopt(picture);
    if (workInBackground)
        copy->m_renders = std::make_unique<RenderQueue>(RenderQueue::Background);
    return copy;
}

void KXImageProcessor::obtainSyncronizedCopy(
    std::function<void(Processor)> completion, bool workInBackground)
{
    const Processor copy = makeCopy(workInBackground);
    copy->m_source = weak_from_this();
    copy->m_follows = true;
    callLater(0, [copy, completion] { completion(copy); });
}

void KXImageProcessor::obtainSyncronizedCopyForExport(std::function<void(Processor)> completion)
{
    const Processor copy = makeCopy(false);
    copy->m_exportMode = true;
    callLater(0, [copy, completion] { completion(copy); });
}

void KXImageProcessor::obtainCopyAndDisableShowMask(
    bool disableShowMask, std::function<void(Processor)> completion)
{
    obtainCopyAndDisableShowMask(disableShowMask, true, false, std::move(completion), false);
}

void KXImageProcessor::obtainCopyAndDisableShowMask(bool disableShowMask, bool useCache,
    bool workInBackground, std::function<void(Processor)> completion, bool sync)
{
    const Processor copy = makeCopy(workInBackground);
    copy->m_showMask = m_showMask && !disableShowMask;
    copy->m_exportMode = !useCache;
    if (sync)
        completion(copy);
    else
        callLater(0, [copy, completion] { completion(copy); });
}

// ---- for the tools

void KXImageProcessor::obtainImageLayerPreviewAndBackgroundProcessors(
    std::function<void(Processor preview, Processor background)> completion, const Layer& layer)
{
    const auto alone = std::make_shared<LayerState>(*layer->snapshot());
    alone->affineTransform.reset();
    alone->mask = std::make_shared<MaskState>();
    alone->amount = 1;
    alone->isEnabled = true;
    alone->blendMode = "Normal";
    PictureState shown;
    shown.layers = {alone};
    shown.canvasSize = layer->imageSize().toSize();
    shown.orientation = m_orientation;

    PictureState rest = *state();
    std::erase(rest.layers, layer->snapshot());
    rest.activeLayer = 0;

    const Processor preview = makeCopy(shown, false), background = makeCopy(rest, false);
    callLater(0, [preview, background, completion] { completion(preview, background); });
}

static VECTORIZED void writeBrightness(const quint16* from, quint16* to, int count)
{
    constexpr float scale = 1 / 65535.f;
    for (int x = 0; x < count; ++x) {
        const Color value{from[3 * x] * scale, from[3 * x + 1] * scale, from[3 * x + 2] * scale};
        to[x] = quint16(int(clamped(brightness(value)) * 65535 + 0.5f));
    }
}

void KXImageProcessor::obtainLuminosityMask(std::function<void(std::shared_ptr<KXMask>)> completion)
{
    const QRectF all(QPointF(), m_canvasSize);
    RenderJob job{.picture = {}, .request = requestFor(all, m_canvasSize)};
    job.request.appliesCrop = false;
    job.request.marksHighlights = job.request.marksShadows = false;
    job.request.largestScale = 1;
    job.request.depth = 16;
    job.wantsThumbnail = false;
    process(std::move(job), all, m_canvasSize, true,
        [completion](
            const Image& image, const Image&, const Image&, QRectF, QSizeF, const QString&) {
            if (!image)
                return completion(nullptr);
            const cv::Mat& pixels = image->pixels();
            cv::Mat plane(pixels.rows, pixels.cols, CV_16UC1);
            tbb::parallel_for(0, pixels.rows, [&](int y) {
                writeBrightness(pixels.ptr<quint16>(y), plane.ptr<quint16>(y), pixels.cols);
            });
            MaskState state;
            state.pixels = MaskPixels::fromPlane(plane);
            completion(std::make_shared<KXMask>(state));
        });
}
