#include "canvas/PreviewRoad.h"

#include "canvas/KXVelDebugModel.h"
#include "document/KXDocument.h"
#include "pictures/KXImage.h"
#include "sheets/KXProgress.h"

// By how large a picture rough renderings know the whole. It changes far less to be seen than their
// fewer pixels do. The first one is that of a thumbnail, which is nearly done then.
static constexpr int roughMapSide = 512, leastMapSide = 256;

bool KXUpdatePreviewRequestParameters::fits(const KXUpdatePreviewRequestParameters& other) const
{
    const auto isNear = [](double a, double b) { return std::abs(a - b) < 0.001; };
    return isNear(roi.x(), other.roi.x()) && isNear(roi.y(), other.roi.y())
        && isNear(roi.width(), other.roi.width()) && isNear(roi.height(), other.roi.height())
        && isNear(size.width(), other.size.width()) && isNear(size.height(), other.size.height());
}

// ---- renderings of the part that is seen

double PreviewRoad::lowresPreviewWithQualityScale() const
{
    const KXVelDebugModel& limits = *m_state->settings<KXVelDebugModel>();
    return m_view.screenScale() > 1 ? limits.lowresRetinaScale() : limits.lowresNonRetinaScale();
}

KXUpdatePreviewRequestParameters PreviewRoad::obtainPreviewRequestParametersForScale(
    double quality) const
{
    const QSizeF full = m_view.croppedImageSize();
    const QSizeF rough = m_state->settings<KXVelDebugModel>()->properSizeFromSize(full * quality);
    const bool isSmaller = quality < 1 && rough.width() < full.width(); // not of a narrow strip
    return {m_view.croppedImageRegion(), isSmaller ? rough : full};
}

void PreviewRoad::Lane::cancel()
{
    stop.request_stop();
    stop = {};
}

void PreviewRoad::render(Lane& lane, Rendering rendering)
{
    lane.next = std::move(rendering);
    if (!lane.busy)
        startNext(lane);
}

void PreviewRoad::startNext(Lane& lane)
{
    lane.busy = nullptr;
    if (const auto next = std::exchange(lane.next, {}))
        startRender(lane, *next);
}

void PreviewRoad::startRender(Lane& lane, const Rendering& rendering)
{
    const auto& [quality, isQuick, completion] = rendering;
    const auto wanted = obtainPreviewRequestParametersForScale(quality);
    if (!m_workingProcessor->isLoaded() || wanted.size.isEmpty()) { // the window may have no room
        startNext(lane);
        if (completion)
            completion();
        return;
    }

    RenderRequest request = markedRequest();
    request.region = wanted.roi;
    request.size = wanted.size.toSize().expandedTo({1, 1});
    request.largestScale = isQuick ? 0.5 * request.size.width() / wanted.roi.width() : 1;
    request.wantsThumbnail = quality == 1 || m_state->canShowPanels(); // for the histogram
    if (!request.wantsThumbnail || (quality < 1 && m_pace.scale() < 1))
        request.mapSide = leastMapSide;
    else if (quality < 1)
        request.mapSide = roughMapSide;
    request.wantsOriginal = quality == 1 && !wanted.fits(m_compareParameters);
    request.lane = lane.lane;
    request.stop = lane.stop.get_token();
    const auto answer = [=, this, &lane, binding = m_binding, start = currentTime()](
                            const RenderAnswer& rendered) {
        if (rendering.quality < 1)
            m_pace.didRender(currentTime() - start);
        startNext(lane); // rendered while this picture is painted
        if (binding != m_binding)
            return;
        if (rendered.thumbnail && m_document)
            m_document->setProcessedThumbnail(rendered.thumbnail);
        if (rendered.image)
            showPreview(rendering.quality, wanted, rendered);
        if (rendering.completion)
            rendering.completion();
    };
    lane.busy = m_workingProcessor;
    m_workingProcessor->render(request, m_guard(answer));
}

void PreviewRoad::showPreview(
    double quality, const KXUpdatePreviewRequestParameters& rendered, const RenderAnswer& answer)
{
    if (!rendered.fits(obtainPreviewRequestParametersForScale(quality))
        || (quality < 1 && !m_acceptsLowRes) || m_cropSheet // the view still has the old crop
        || renders() == CanvasTool::Nothing) // the tool shows what is newer
        return;
    m_view.setPreviewImage(answer.image);
    m_isSharp = quality == 1;
    if (m_isSharp && tool)
        tool->sharpPictureDidCome();
    if (!answer.original)
        return;
    m_comparePreviewImage = answer.original;
    m_compareParameters = rendered;
    m_view.setQuickCompareImage(answer.original);
    if (m_isSplitCompare)
        m_compareView.setPreviewImage(answer.original);
}

void PreviewRoad::setSplitCompare(bool isOn)
{
    m_isSplitCompare = isOn;
    const bool isOfThisPart
        = isOn && m_compareParameters.fits(obtainPreviewRequestParametersForScale(1));
    m_compareView.setPreviewImage(isOfThisPart ? m_comparePreviewImage : nullptr);
}

// ---- small renderings of everything

void PreviewRoad::updateBackgrounds()
{
    if (isOwnProcessor()) // the crop tool works on no other
        updateNotCroppedBackground();
    updateCroppedBackground();
}

void PreviewRoad::updateCroppedBackground()
{
    m_state->setCroppedBackgroundValid(false);
    if (m_workingProcessor && renders() != CanvasTool::Nothing)
        m_croppedBackground.update(m_workingProcessor);
}

void PreviewRoad::updateNotCroppedBackground()
{
    if (m_workingProcessor)
        m_notCroppedBackground.update(m_workingProcessor);
}

void PreviewRoad::whenWholePhotographIsReady(std::function<void()> action)
{
    if (!m_workingProcessor || m_notCroppedBackground.isUpToDate())
        return action();
    m_notCroppedBackground.setWaitHandler(
        [action = std::move(action)](const Image&, const Image&) { action(); });
    m_notCroppedBackground.updateAtOnce(m_workingProcessor);
}

void PreviewRoad::croppedLowResShouldBeUpdatedASAP()
{
    if (m_workingProcessor)
        m_croppedBackground.updateAtOnce(m_workingProcessor);
}

void PreviewRoad::showCroppedBackground(const Image& image, const Image& original)
{
    if (image && renders() != CanvasTool::Nothing) // else the tool has shown a newer one
        m_view.setProcessedCroppedLowRes(image);
    if (image && isOwnProcessor())
        m_savedCroppedBackground = image;
    if (original) {
        m_view.setCompareCroppedLowRes(original);
        m_compareView.setProcessedCroppedLowRes(original);
    }
    m_state->setCroppedBackgroundValid(true);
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

void PreviewRoad::forgetRenderings()
{
    m_isSharp = false;
    m_compareParameters = {};
    m_comparePreviewImage = nullptr;
}

void PreviewRoad::showCrop(const Image& image, const Image& original)
{
    forgetRenderings();
    const HWNCropDescription crop = presentCrop();
    m_compareView.configureForImage(original, m_workingProcessor->imageSize(), crop);
    m_view.configureForImage(image, m_workingProcessor->imageSize(), crop);
    m_view.setCompareCroppedLowRes(original); // until there is a rendering of its own
}

void PreviewRoad::cropDescriptionWillChange()
{
    m_cropHold = m_state->transitHold();
    m_cropSheet = KXProgress::progressHold(m_state->currentWindow, "Applying Crop...");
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
        m_workingProcessor->originalCroppedLowResImage());
    updateCroppedBackground();
}

// Whoever changed the crop on the way to another mode waits for this, also where nothing could be
// rendered.
void PreviewRoad::applyCrop(const Image& image, const Image& original)
{
    if (m_workingProcessor) {
        const Image unprocessed
            = original ? original : m_workingProcessor->originalCroppedLowResImage();
        showCrop(image ? image : unprocessed, unprocessed);
    }
    m_cropSheet = nullptr;
    m_cropHold = nullptr;
}
