#include "canvas/PreviewRoad.h"

#include "document/KXDocument.h"
#include "document/KXMode.h"
#include "layers/KXImageEffectID.h"
#include "layers/KXMask.h"
#include "layers/PictureChange.h"
#include "pictures/KXImage.h"
#include "sheets/KXProgress.h"

static constexpr double secondsToFullPreview = 0.2, secondsAfterMove = 0.1,
                        secondsAfterMoveOfMask = 0.2;
static constexpr double largestMagnificationOfRoughPreviews = 3.5;

bool KXUpdatePreviewRequestParameters::fits(const KXUpdatePreviewRequestParameters& other) const
{
    const auto isNear = [](double a, double b) { return std::abs(a - b) < 0.001; };
    return isNear(roi.x(), other.roi.x()) && isNear(roi.y(), other.roi.y())
        && isNear(roi.width(), other.roi.width()) && isNear(roi.height(), other.roi.height())
        && isNear(size.width(), other.size.width()) && isNear(size.height(), other.size.height());
}

PreviewRoad::PreviewRoad(PictureScene& view, PictureScene& compareView)
    : m_view(view)
    , m_compareView(compareView)
    , m_croppedBackground(&KXImageProcessor::processLowResAndClampResultWithCompletionHandler, 0.5)
    , m_notCroppedBackground(
          &KXImageProcessor::processOriginalLowResAndClampResultWithCompletionHandler, 1)
{
    m_croppedBackground.prepare = m_notCroppedBackground.prepare
        = [this](KXImageProcessor& copy) { prepareCopy(copy); };
    m_croppedBackground.show = [this](const Image& image, const Image& original) {
        showCroppedBackground(image, original);
    };
    m_notCroppedBackground.show
        = [this](const Image& image, const Image&) { showNotCroppedBackground(image); };
}

// ---- whose picture is shown

void PreviewRoad::setMainModel(const std::shared_ptr<KXDocument>& document)
{
    reset();
    m_document = document;
}

void PreviewRoad::reset()
{
    setWorkingProcessor(nullptr);
    m_savedCroppedBackground = m_notCroppedLowResImage = nullptr;
    m_view.clear();
    m_compareView.clear();
}

bool PreviewRoad::isOwnProcessor() const
{
    return m_document && m_document->imageProcessor() == m_workingProcessor;
}

void PreviewRoad::setWorkingProcessor(const Processor& processor)
{
    if (processor == m_workingProcessor)
        return;
    m_processorNews.clear();
    if (const Processor old = std::exchange(m_workingProcessor, nullptr))
        old->cancelProcessingQueue();
    ++m_binding;
    ++m_latestChange;
    m_updatePreviewSoon.cancel();
    m_lowResCopy.drop();
    m_croppedBackground.drop();
    m_notCroppedBackground.drop();
    m_cropSheet = nullptr;

    m_workingProcessor = processor;
    if (!processor)
        return;
    observe(processor);
    configureWithProcessor(processor);
    processingDidChange(processor->isProcessing());
}

void PreviewRoad::configureWithProcessor(const Processor& processor)
{
    const auto& state = m_document->appState();
    const bool preservesScale = !std::exchange(state->shouldFitReconfiguredImageToScreen, true);
    if (!processor || !processor->isLoaded())
        return;

    m_view.setOrientation(processor->orientation());
    m_view.configureForOriginalImageWithSize(processor->canvasSize());
    configureViews(processor->originalCroppedLowResImage(),
        processor->originalCroppedImageForCompare(), preservesScale);
    m_view.setShowMask(processor->showMask());
    if (isOwnProcessor() && m_savedCroppedBackground)
        m_view.setProcessedCroppedLowRes(m_savedCroppedBackground);
    if (isOwnProcessor() && m_notCroppedLowResImage)
        m_view.setProcessedNotCroppedLowResImage(m_notCroppedLowResImage);

    m_updatePreviewSoon.start(0, [this] { updatePreview(); });
    updateBackgrounds();
}

void PreviewRoad::observe(const Processor& processor)
{
    const auto add = [&](const char* name, std::function<void(const KXNotification&)> handler) {
        m_processorNews.add(name, processor, std::move(handler));
    };
    add(kKXImageProcessorStateDidChange,
        [this](const KXNotification& news) { stateChanged(news.userInfo); });
    add(kKXImageProcessorCropDescriptionWillChange, [this](auto&) { cropDescriptionWillChange(); });
    add(kKXImageProcessorCropDescriptionDidChange, [this](auto&) { cropDescriptionDidChange(); });
    add(kKXImageProcessorImageOrientationDidChange,
        [this](auto&) { m_view.setOrientation(m_workingProcessor->orientation()); });
    add(kKXImageProcessorMaskVisibilityDidChange,
        [this](auto&) { m_view.setShowMask(m_workingProcessor->showMask()); });
    const auto updateProcessing
        = [this](auto&) { processingDidChange(m_workingProcessor->isProcessing()); };
    add(KXImageProcessorDidStartProcessingNotification, updateProcessing);
    add(KXImageProcessorDidEndProcessingNotification, updateProcessing);
}

// ---- from a change to renderings

// After these a rough rendering helps; the others have no rough form.
static bool isRoughlyRendered(const QString& kind)
{
    static const QSet<QString> kinds{kKXImageProcessorLoadStateDidChangeNotification,
        kKXParameterStateInfoType, kKXImageLayerAmountDidChange,
        kKXImageLayerEffectsAmountDidChange, kKXLayerDidChangeTransformNotification,
        KXLayerDidChangeSublayersNotification, kKXImageLayerBlendModeDidChange,
        kKXImageProcessorActiveLayerDidChange, kKXImageProcessorImageOrientationDidChange,
        kKXImageLayerPositionDidChange, kKXImageProcessorLayersListDidChange,
        kKXImageProcessorSelectPreset};
    return kinds.contains(kind);
}

void PreviewRoad::stateChanged(const QVariantMap& info)
{
    if (!m_workingProcessor->isLoaded() || segmentMode == KXModeTransform)
        return;
    if (segmentMode == KXModeDenoise || !m_document->appState()->debugModel()->enableLowRes())
        updatePreview();
    else
        updateImagesWithInfo(info);
}

void PreviewRoad::updateImagesWithInfo(const QVariantMap& info)
{
    const QString effect = info[kKXEffectIDUserInfoKey].toString();
    constexpr int texture = 4;
    if (effect == KXImageEffectID::textureOverlay()
        && info[KXParameterOptionalDataTypeKey].toInt() == texture)
        processingDidChange(true); // a file is read first

    const bool isMagnified
        = m_view.croppedImageLayerSizeScale() >= largestMagnificationOfRoughPreviews;
    if (!isMagnified && isRoughlyRendered(info[kKXChangeTypeStateInfoKey].toString())
        && !info[KXParameterSkipUpdateLowResKey].toBool()) {
        const bool isOfVignette
            = info[kKXParameterIDKey].toString().startsWith("Vignette"); // no lines are bent
        return updateRoughly(effect == KXImageEffectID::lensCorrection() && !isOfVignette);
    }

    ++m_latestChange;
    const bool marksWhatToErase
        = segmentMode == KXModeErase && info.contains(kKXLayerMaskDidChangeNotification);
    if (marksWhatToErase)
        return;
    updatePreview();
    updateBackgrounds();
}

// The full rendering and the backgrounds follow when no newer change has come, whether the rough
// one could be shown or the view has moved away from it.
void PreviewRoad::updateRoughly(bool quickPreviewMode)
{
    const quint64 change = ++m_latestChange;
    m_updatePreviewSoon.cancel();
    m_workingProcessor->cancelImageProcessingOperations();
    m_croppedBackground.cancel();
    m_notCroppedBackground.cancel();
    updateLowResPreview(quickPreviewMode, [this, change] {
        if (change != m_latestChange)
            return;
        m_updatePreviewSoon.start(secondsToFullPreview, [this] { updatePreview(); });
        updateBackgrounds();
    });
}

void PreviewRoad::updateLowResPreview(bool quickPreviewMode, std::function<void()> completion)
{
    if (!m_workingProcessor)
        return;
    m_acceptsLowRes = true;
    m_lowResCopy.use(m_workingProcessor, [=, this](const Processor& copy) {
        prepareCopy(*copy);
        copy->setQuickPreviewMode(quickPreviewMode);
        render(m_lowResLane, copy, lowresPreviewWithQualityScale(), completion);
    });
}

void PreviewRoad::updatePreview()
{
    m_acceptsLowRes = false;
    m_updatePreviewSoon.cancel();
    if (m_workingProcessor)
        render(m_fullLane, m_workingProcessor, 1);
}

void PreviewRoad::didUpdateRegion()
{
    if (!m_workingProcessor || segmentMode == KXModeTransform || segmentMode == KXModeClone)
        return;
    m_workingProcessor->cancelImageProcessingOperations(); // it would not fit any more
    m_updatePreviewSoon.start(m_view.isShowMask() ? secondsAfterMoveOfMask : secondsAfterMove,
        [this] { updatePreview(); });
}

void PreviewRoad::overlayPixelsTypeDidChange()
{
    if (!m_workingProcessor)
        return;
    if (m_document->appState()->overlayPixelsManager()->overlayPixelsType()
        == KXOverlayPixelsManager::NoPixels)
        updateRoughly(false);
    else
        updateLowResPreview();
}

void PreviewRoad::prepareCopy(KXImageProcessor& copy) const
{
    copy.setLowResMode(true);
    copy.setShowHotPixels(m_workingProcessor->showHotPixels());
    copy.setShowColdPixels(m_workingProcessor->showColdPixels());
    copy.setOverlayPixelsType(m_document->appState()->overlayPixelsManager()->overlayPixelsType());
}

// ---- renderings of the part that is seen

double PreviewRoad::lowresPreviewWithQualityScale() const
{
    const KXVelDebugModel& limits = *m_document->appState()->debugModel();
    return m_view.screenScale() > 1 ? limits.lowresRetinaScale() : limits.lowresNonRetinaScale();
}

KXUpdatePreviewRequestParameters PreviewRoad::obtainPreviewRequestParametersForScale(
    double quality) const
{
    const QRectF roi = m_view.croppedImageRegion();
    QSizeF size = m_view.croppedImageSize() * quality;
    if (size.width() > roi.width()) // never more pixels than there are
        size = {std::round(roi.width()), std::round(roi.height())};
    if (quality < 1)
        size = m_document->appState()->debugModel()->properSizeFromSize(size);
    return {roi, size};
}

void PreviewRoad::render(
    Lane& lane, const Processor& processor, double quality, std::function<void()> completion)
{
    lane.next = [=, this, &lane] { startRender(lane, processor, quality, completion); };
    if (!lane.isBusy)
        startNext(lane);
}

void PreviewRoad::startNext(Lane& lane)
{
    lane.isBusy = lane.next != nullptr;
    if (const auto next = std::exchange(lane.next, nullptr))
        next();
}

void PreviewRoad::startRender(
    Lane& lane, const Processor& processor, double quality, const std::function<void()>& completion)
{
    const auto wanted = obtainPreviewRequestParametersForScale(quality);
    if (!processor->isLoaded() || wanted.size.isEmpty())
        return startNext(lane);

    const bool wantsOriginal = quality == 1 && !wanted.fits(m_compareParameters);
    const auto answer
        = [=, this, &lane, binding = m_binding](const Image& image, const Image& thumbnail,
              const Image& original, QRectF, QSizeF, const QString&) {
              startNext(lane); // it is rendered while this one is painted
              if (binding != m_binding)
                  return;
              if (thumbnail)
                  m_document->setProcessedThumbnail(thumbnail);
              if (image)
                  showPreview(quality, wanted, image, original);
              if (completion)
                  completion();
          };
    processor->processImageRect(wanted.roi, wanted.size, wantsOriginal, true, m_guard(answer));
}

void PreviewRoad::showPreview(double quality, const KXUpdatePreviewRequestParameters& rendered,
    const Image& image, const Image& original)
{
    if (!rendered.fits(obtainPreviewRequestParametersForScale(quality))
        || (quality < 1 && !m_acceptsLowRes))
        return;
    m_view.setPreviewImage(image);
    if (!original)
        return;
    m_comparePreviewImage = original;
    m_compareParameters = rendered;
    m_view.setQuickCompareImage(original);
    if (m_isSplitCompare)
        m_compareView.setPreviewImage(original);
}

void PreviewRoad::setSplitCompare(bool isOn)
{
    m_isSplitCompare = isOn;
    m_compareView.setPreviewImage(isOn ? m_comparePreviewImage : nullptr);
}

// ---- small renderings of everything

void PreviewRoad::updateBackgrounds()
{
    if (segmentMode != KXModeErase)
        updateNotCroppedBackground();
    updateCroppedBackground();
}

void PreviewRoad::updateCroppedBackground()
{
    m_document->appState()->setCroppedBackgroundValid(false);
    if (m_workingProcessor && segmentMode != KXModeClone)
        m_croppedBackground.update(m_workingProcessor);
}

void PreviewRoad::updateNotCroppedBackground()
{
    if (m_workingProcessor)
        m_notCroppedBackground.update(m_workingProcessor);
}

void PreviewRoad::croppedLowResShouldBeUpdatedASAP()
{
    if (m_workingProcessor)
        m_croppedBackground.updateAtOnce(m_workingProcessor);
}

void PreviewRoad::showCroppedBackground(const Image& image, const Image& original)
{
    if (image && segmentMode != KXModeTransform)
        m_view.setProcessedCroppedLowRes(image);
    if (image && isOwnProcessor())
        m_savedCroppedBackground = image;
    if (original) {
        m_view.setCompareCroppedLowRes(original);
        m_compareView.setProcessedCroppedLowRes(original);
    }
    m_document->appState()->setCroppedBackgroundValid(true);
}

void PreviewRoad::showNotCroppedBackground(const Image& image)
{
    if (!image)
        return;
    m_view.setProcessedNotCroppedLowResImage(image);
    if (isOwnProcessor())
        m_notCroppedLowResImage = image;
}

// ---- another crop

HWNCropDescription PreviewRoad::presentCrop() const
{
    return m_workingProcessor->cropDescription().value_or(
        HWNCropDescription::descriptionForImageSize(m_workingProcessor->canvasSize()));
}

void PreviewRoad::configureViews(const Image& image, const Image& original, bool preserveScale)
{
    const HWNCropDescription crop = presentCrop();
    m_compareParameters = {};
    m_comparePreviewImage = nullptr;
    m_compareView.configureForImage(original, m_workingProcessor->imageSize(), crop, preserveScale);
    m_view.configureForImage(image, m_workingProcessor->imageSize(), crop, preserveScale);
}

void PreviewRoad::cropDescriptionWillChange()
{
    m_cropSheet
        = KXProgress::progressHold(m_document->appState()->currentWindow, "Applying Crop...");
}

// The small rendering of the whole photograph is cut at once; without one a new one is made.
void PreviewRoad::cropDescriptionDidChange()
{
    if (!m_notCroppedLowResImage || !isOwnProcessor()) {
        setWaitCroppedBackgroundHandler(
            [this](const Image& image, const Image& original) { applyCrop(image, original); });
        croppedLowResShouldBeUpdatedASAP();
        return updateNotCroppedBackground();
    }
    const HWNCropDescription crop = presentCrop();
    const double scale
        = m_notCroppedLowResImage->size().width() / m_workingProcessor->canvasSize().width();
    const QRectF rect(crop.cropRect().topLeft() * scale, crop.cropRect().size() * scale);
    applyCrop(m_notCroppedLowResImage->imageWithCropRect(rect, crop.rotation()),
        m_workingProcessor->originalCroppedImageForCompare());
    updateCroppedBackground();
}

// Whoever changed the crop on the way to another mode waits for this, also where nothing could be
// rendered.
void PreviewRoad::applyCrop(const Image& image, const Image& original)
{
    if (m_workingProcessor) {
        const Image unprocessed
            = original ? original : m_workingProcessor->originalCroppedImageForCompare();
        configureViews(image ? image : unprocessed, unprocessed, false);
    }
    m_cropSheet = nullptr;
    if (m_document)
        m_document->appState()->transitRelease();
}
