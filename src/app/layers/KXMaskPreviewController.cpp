#include "layers/KXMaskPreviewController.h"

#include "commands/KXUIReaction.h"
#include "layers/KXMask.h"
#include "operations/KXOperationQueue.h"
#include "resources/KXSLocalization.h"
#include "resources/pictures.h"
#include "tools/masks/maskMenus.h"

#include <QMouseEvent>

static constexpr double kSecondsToCollectStrokes = 0.2;

void KXMaskImageView::mousePressEvent(QMouseEvent* event)
{
    event->setAccepted(event->button() == Qt::LeftButton && event->modifiers() & Qt::ShiftModifier);
    if (event->isAccepted())
        shiftClicked();
}

QWidget* KXMaskPreviewController::makeView()
{
    maskImageView = new KXMaskImageView;
    maskImageView->setObjectName("maskImageView");
    maskImageView->setToolTip(localized("Shift+Click switches the mask off and on"));
    maskImageView->shiftClicked = [this] {
        if (m_document && m_layer)
            KXUIReaction(*m_document)
                .reactionMark(KXUIIdMaskEnable, QVariant::fromValue(m_layer.lock()));
    };
    return maskImageView;
}

void KXMaskPreviewController::setLayer(
    const std::shared_ptr<KXDocument>& document, const std::shared_ptr<KXLayer>& layer)
{
    m_document = document;
    m_layer = layer;
    m_observers.clear();
    if (document && layer) {
        const auto update = [this] { updateMaskPreview(); };
        m_observers.add(KXLayerMaskDidChangeEnabledStateNotification, layer, update);
        for (const char* name :
            {kKXImageProcessorImageOrientationDidChange, kKXImageProcessorCropDescriptionDidChange})
            m_observers.add(name, document->imageProcessor(), update);
        m_observers.add(kKXLayerMaskDidChangeNotification, layer->mask(),
            [this](bool isNew) { isNew ? updateMaskPreview() : scheduleMaskPreviewUpdate(); });
    }
    updateMaskPreview();
}

void KXMaskPreviewController::scheduleMaskPreviewUpdate()
{
    m_update.start(kSecondsToCollectStrokes, [this] { updateMaskPreview(); });
}

bool KXMaskPreviewController::showMenu(const QMouseEvent* press)
{
    const auto place = [&] { return maskImageView->mapFromGlobal(press->globalPosition()); };
    if (!press || !m_document || !m_layer || !maskImageView->isVisible()
        || !QRectF(maskImageView->rect()).contains(place()))
        return false;
    maskMenuForLayer(m_document.lock(), m_layer.lock())->show(maskImageView, press);
    return true;
}

namespace {

// How the photograph is seen, and its masks with it.
struct Frame {
    std::optional<HWNCropDescription> crop;
    int orientation;

    quint64 number() const // another one for each
    {
        const HWNCropDescription seen = crop.value_or(HWNCropDescription());
        const QRectF rect = seen.cropRect();
        return qHashMulti(
            0, orientation, rect.x(), rect.y(), rect.width(), rect.height(), seen.rotation());
    }
};

}

static void makePicture(
    const MaskState& mask, const Frame& frame, QSize box, const ThumbnailView::Answer& answer)
{
    static KXOperationQueue queue("mask thumbnails", 1, QThread::LowPriority);
    const auto picture = std::make_shared<QImage>();
    auto operation = std::make_shared<KXOperation>("mask thumbnail", [=](KXOperation&) {
        *picture = maskPicture(mask, frame.crop, box)
                       ->imageByApplyingOrientation(frame.orientation)
                       ->CGImage();
    });
    operation->completionBlock = [=](KXOperation&) { answer(*picture); };
    queue.addOperation(std::move(operation));
}

void KXMaskPreviewController::updateMaskPreview()
{
    m_update.cancel();
    view();
    const auto layer = m_layer.lock();
    const auto processor = m_document ? m_document->imageProcessor() : nullptr;
    const bool isPainted = layer && layer->mask()->paintingStarted();
    maskImageView->setVisible(
        processor && layer && (isPainted || (layer->hasMask() && !layer->isMaskEmpty())));
    if (maskImageView->isHidden())
        return;
    if (!layer->maskEnabled())
        return maskImageView->showSign(properImageNamed("mask_off"));
    const Frame frame{processor->cropDescription(), processor->orientation()};
    const auto state = layer->mask()->state();
    MaskState mask = *state;
    if (!layer->hasMask()) // its painting begins with everything
        mask.pixels = MaskPixels(processor->canvasSize().toSize(), 1);
    maskImageView->showPictureOf(state, frame.number(),
        [=](QSize box, const auto& answer) { makePicture(mask, frame, box, answer); });
}
