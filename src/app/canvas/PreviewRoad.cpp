#include "canvas/PreviewRoad.h"

#include "canvas/KXOverlayPixelsManager.h"
#include "canvas/KXVelDebugModel.h"
#include "document/KXDocument.h"
#include "layers/KXImageEffectID.h"
#include "layers/KXMask.h"
#include "layers/PictureChange.h"

static constexpr double secondsToFullPreview = 0.1, secondsAfterMove = 0.1,
                        secondsAfterMoveOfMask = 0.2;
static constexpr double largestMagnificationOfRoughPreviews = 3.5;

PreviewRoad::PreviewRoad(PictureScene& view, PictureScene& compareView)
    : m_view(view)
    , m_compareView(compareView)
{
    m_croppedBackground.makeRequest = [this] { return smallRequest(); };
    m_notCroppedBackground.makeRequest = [this] {
        RenderRequest request = smallRequest();
        request.appliesCrop = false;
        request.longestSide
            = std::max(request.longestSide, int(m_view.longestSideOfWholePhotograph()));
        return request;
    };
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
    if (document)
        m_state = document->appState();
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
    m_workingProcessor = nullptr;
    ++m_binding;
    ++m_latestChange;
    m_updatePreviewSoon.cancel();
    for (Lane* lane : {&m_lowResLane, &m_fullLane}) {
        lane->next.reset();
        lane->cancel();
    }
    m_croppedBackground.drop();
    m_notCroppedBackground.drop();
    m_cropSheet = nullptr;
    const auto cropHold = std::move(m_cropHold); // the next step runs when all is in place

    m_workingProcessor = processor;
    if (processor) {
        observe(processor);
        configureWithProcessor(processor);
    }
    processingDidChange(processor && processor->isProcessing());
}

void PreviewRoad::configureWithProcessor(const Processor& processor)
{
    const bool isNew = std::exchange(m_state->shouldFitReconfiguredImageToScreen, true);
    if (!processor || !processor->isLoaded())
        return;

    if (isNew || !m_view.hasPicture())
        configureViews(processor);
    else // what is seen stays until it is rendered anew
        forgetRenderings();
    m_view.setShowMask(processor->showMask());
    updatePreview();
    updateBackgrounds();
}

void PreviewRoad::configureViews(const Processor& processor)
{
    m_view.setOrientation(processor->orientation());
    m_view.configureForOriginalImageWithSize(processor->canvasSize());
    const Image original = processor->originalCroppedLowResImage();
    showCrop(original, original);
    if (isOwnProcessor() && m_savedCroppedBackground)
        m_view.setProcessedCroppedLowRes(m_savedCroppedBackground);
    if (isOwnProcessor() && m_notCroppedLowResImage)
        m_view.setProcessedNotCroppedLowResImage(m_notCroppedLowResImage);
}

void PreviewRoad::observe(const Processor& processor)
{
    m_processorNews.add(kKXImageProcessorStateDidChange, processor,
        [this](const StateChange& change) { stateChanged(change); });
    const auto add = [&](const char* name, KXNotificationHandler handler) {
        m_processorNews.add(name, processor, std::move(handler));
    };
    add(kKXImageProcessorCropDescriptionWillChange, [this] { cropDescriptionWillChange(); });
    add(kKXImageProcessorCropDescriptionDidChange, [this] { cropDescriptionDidChange(); });
    add(kKXImageProcessorImageOrientationDidChange,
        [this] { m_view.setOrientation(m_workingProcessor->orientation()); });
    add(kKXImageProcessorMaskVisibilityDidChange,
        [this] { m_view.setShowMask(m_workingProcessor->showMask()); });
    const auto updateProcessing
        = [this] { processingDidChange(m_workingProcessor->isProcessing()); };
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
        kKXImageProcessorSelectPreset, kKXLayerMaskDidChangeNotification};
    return kinds.contains(kind);
}

void PreviewRoad::stateChanged(const StateChange& change)
{
    if (change.kind == kKXImageProcessorLoadStateDidChangeNotification)
        m_compareParameters = {}; // what comes before all changes is developed anew, too
    if (!m_workingProcessor->isLoaded() || renders() == CanvasTool::Nothing)
        return;
    if (renders() == CanvasTool::OnlySharp || !m_state->settings<KXVelDebugModel>()->enableLowRes())
        updatePreview();
    else
        updateImagesWithInfo(change);
}

void PreviewRoad::updateImagesWithInfo(const StateChange& change)
{
    if (renders() == CanvasTool::NoMasks && change.kind == kKXLayerMaskDidChangeNotification)
        return;
    if (change.dataType == DataType::Texture)
        processingDidChange(true); // a file is read first

    const bool isMagnified
        = m_view.croppedImageLayerSizeScale() >= largestMagnificationOfRoughPreviews;
    if (!isMagnified && isRoughlyRendered(change.kind) && !change.showsOnlyAtFullSize)
        return updateRoughly(change.bendsLines);
    updateEverything();
}

void PreviewRoad::updateEverything()
{
    ++m_latestChange;
    updatePreview();
    updateBackgrounds();
}

// The full rendering and the backgrounds follow when no newer change has come, whether the rough
// one could be shown or the view has moved away from it.
void PreviewRoad::updateRoughly(bool quickPreviewMode)
{
    const quint64 change = ++m_latestChange;
    m_updatePreviewSoon.cancel();
    m_fullLane.cancel();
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
    render(m_lowResLane,
        {.quality = lowresPreviewWithQualityScale() * m_pace.scale(),
            .isQuick = quickPreviewMode,
            .completion = std::move(completion)});
}

void PreviewRoad::updatePreview()
{
    m_acceptsLowRes = false;
    m_pace = {};
    m_updatePreviewSoon.cancel();
    if (!m_workingProcessor)
        return;
    render(m_fullLane, {});
}

void PreviewRoad::didUpdateRegion()
{
    m_isSharp = false;
    if (!m_workingProcessor || renders() == CanvasTool::Nothing)
        return;
    m_fullLane.cancel(); // its region is no longer in view
    m_updatePreviewSoon.start(m_view.isShowMask() ? secondsAfterMoveOfMask : secondsAfterMove,
        [this] { updatePreview(); });
}

void PreviewRoad::overlayPixelsTypeDidChange()
{
    if (!m_workingProcessor)
        return;
    if (m_state->settings<KXOverlayPixelsManager>()->overlayPixelsType() == NoPixels)
        updateRoughly(false);
    else
        updateLowResPreview();
}

void PreviewRoad::clippedPixelsModeDidChange()
{
    if (m_workingProcessor && isOwnProcessor())
        stateChanged({});
}

// Clipped pixels are marked as the window wants it, but for tools: they work on what they see. Who
// holds a slider still looks at its marks, too.
RenderRequest PreviewRoad::markedRequest() const
{
    return {.marksHighlights = isOwnProcessor() && m_state->isHotPixelsShown(),
        .marksShadows = isOwnProcessor() && m_state->isColdPixelsShown(),
        .overlayPixelsType = m_state->settings<KXOverlayPixelsManager>()->overlayPixelsType()};
}

RenderRequest PreviewRoad::smallRequest() const
{
    RenderRequest request = markedRequest();
    request.longestSide = smallSide;
    request.isClamped = true;
    request.wantsOriginal = true;
    return request;
}
