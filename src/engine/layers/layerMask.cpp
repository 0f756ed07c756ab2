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

// The size of the whole picture in the box, at least a pixel.
static QSize fitted(QSizeF picture, QSizeF box)
{
    return picture.scaled(box, Qt::KeepAspectRatio).toSize().expandedTo({1, 1});
}

void KXLayer::getMaskFittedToSize(QSizeF size, std::function<void(QSizeF)> completion) const
{
    const QSizeF canvas = owner() ? owner()->canvasSize() : QSizeF();
    const QSizeF result = canvas.isEmpty() ? QSizeF() : fitted(canvas, size);
    callLater(0, [=] { completion(result); });
}

static QColor mixed(const QColor& a, const QColor& b, float share)
{
    const auto channel = [share](float from, float to) { return from + (to - from) * share; };
    return QColor::fromRgbF(channel(a.redF(), b.redF()), channel(a.greenF(), b.greenF()),
        channel(a.blueF(), b.blueF()));
}

std::shared_ptr<KXImage> KXLayer::getMaskImageWithBackgroundColor(
    const QColor& backgroundColor, const QColor& foregroundColor, QSizeF fittedToSize) const
{
    std::shared_ptr<const MaskState> mask;
    syncPerformMainThreadBlock([&] { mask = m_mask->state(); });
    if (!mask->pixels.exist())
        return nullptr;
    const cv::Mat values = maskPicture(*mask, fittedToSize)->pixels();
    QImage image(values.cols, values.rows, QImage::Format_RGB32);
    for (int y = 0; y < values.rows; ++y)
        for (int x = 0; x < values.cols; ++x)
            image.setPixelColor(
                x, y, mixed(backgroundColor, foregroundColor, values.at<float>(y, x)));
    return KXImage::fromImage(image);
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
    performBackgroundBlock(
        [=] {
            return Pictures{maskPreview(mask, {rect, size}, picture),
                maskPreview(mask, ShownRegion::lowRes(picture), picture)};
        },
        answer);
}
