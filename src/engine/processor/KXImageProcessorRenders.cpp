#include "processor/KXImageProcessor.h"

#include "rendering/KXVqrlService.h"
#include "rendering/RenderCache.h"

void KXImageProcessor::render(RenderRequest request, RenderQueue::Receiver receiver)
{
    if (!request.picture)
        request.picture = snapshot();
    if (request.lane != RenderLane::Shown)
        return m_renders.add(std::move(request), std::move(receiver));

    if (m_runningRenders++ == 0)
        post(KXImageProcessorDidStartProcessingNotification);
    const std::weak_ptr<KXImageProcessor> self = weak_from_this();
    m_renders.add(std::move(request), [self, receiver](const RenderAnswer& answer) {
        receiver(answer);
        const auto processor = self.lock();
        if (!processor)
            return;
        if (--processor->m_runningRenders == 0)
            processor->post(KXImageProcessorDidEndProcessingNotification);
        processor->post(kKXImageProcessorDidUpdate);
    });
}

void KXImageProcessor::renderPatch(
    QRectF region, QSizeF size, bool lowRes, std::function<void(Image)> answer)
{
    const double longestSide = std::max(m_canvasSize.width(), m_canvasSize.height());
    render({.region = region,
               .size = size.toSize().expandedTo({1, 1}),
               .largestScale = lowRes ? std::min(1.0, smallSide / longestSide) : 1},
        [answer = std::move(answer)](const RenderAnswer& patch) { answer(patch.image); });
}

void KXImageProcessor::clearMemory() { sharedRenderCache().clear(); }

// ---- the unprocessed picture

KXImageProcessor::Image KXImageProcessor::originalLowResImage()
{
    if (!m_originals.whole && isLoaded())
        m_originals.whole = smallOriginal(snapshot(), false);
    return m_originals.whole;
}

KXImageProcessor::Image KXImageProcessor::originalCroppedLowResImage()
{
    if (!m_crop || m_crop->isIdentity())
        return originalLowResImage();
    if (!m_originals.cropped && isLoaded())
        m_originals.cropped = smallOriginal(snapshot(), true);
    return m_originals.cropped;
}
