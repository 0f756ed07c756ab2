#include "layers/KXLayer.h"

#include "layers/KXMask.h"
#include "layers/LayerOwner.h"
#include "pictures/KXImage.h"
#include "time/KXDelayedCall.h"
#include "time/threads.h"

// The mask of a layer, for those who know only the layer.

std::shared_ptr<KXMask> KXLayer::getMask() const
{
    return std::make_shared<KXMask>(*m_mask->state());
}

bool KXLayer::hasMask() const { return m_mask->hasPixels(); }

bool KXLayer::isMaskEmpty() const { return !hasMask() || m_mask->state()->pixels.isBlack(); }

bool KXLayer::maskEnabled() const { return m_mask->state()->isEnabled; }

void KXLayer::setMaskEnabled(bool enabled)
{
    if (enabled == maskEnabled())
        return;
    PictureChange change(owner(),
        step(enabled ? "Mask: On" : "Mask: Off", KXLayerMaskDidChangeEnabledStateNotification));
    change.begin();
    m_mask->setEnabled(enabled);
    post(change, KXLayerMaskDidChangeEnabledStateNotification);
}

void KXLayer::createMaskAndFillWith(double value, bool) { m_mask->fillWith(value); }

void KXLayer::applyMask(const std::shared_ptr<KXMask>& mask, std::function<void()> withCallback)
{
    m_mask->apply(mask);
    if (withCallback)
        callLater(0, std::move(withCallback));
}

void KXLayer::obtainMaskPreviewAtRoi(QRectF rect, QSizeF size,
    std::function<void(
        std::shared_ptr<KXImage> image, std::shared_ptr<KXImage> lowRes, QSizeF size, QRectF rect)>
        completion,
    bool returnFilledIfMaskAbsent) const
{
    struct Pictures {
        std::shared_ptr<KXImage> region, all;
    };
    const auto answer
        = [=](const Pictures& pictures) { completion(pictures.region, pictures.all, size, rect); };
    if (!owner() || (!hasMask() && !returnFilledIfMaskAbsent))
        return callLater(0, [=] { answer({}); });

    PictureState picture;
    picture.canvasSize = owner()->canvasSize().toSize();
    picture.crop = owner()->cropDescription();
    MaskState mask = *m_mask->state();
    if (!hasMask())
        mask.pixels = MaskPixels(picture.canvasSize, 1);
    const auto draw = [=]() -> Pictures {
        try {
            return {maskPreview(mask, {rect, size}, picture),
                maskPreview(mask, ShownRegion::lowRes(picture), picture)};
        } catch (const std::exception&) { // the memory doesn't hold them
            return {};
        }
    };
    performBackgroundBlock(draw, answer);
}
