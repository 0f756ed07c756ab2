#include "canvas/KXPreviewViewController.h"

#include "canvas/KXGridView.h"
#include "canvas/KXOverlayPixelsManager.h"
#include "canvas/ScaleLabel.h"
#include "canvas/screenColors.h"
#include "canvas/surface.h"
#include "classes/classes.h"
#include "commands/KXUIReaction.h"
#include "commands/KXUserInterfaceService.h"
#include "notifications/KXNotification.h"
#include "notifications/names.h"
#include "resources/KXSLocalization.h"
#include "tables/KXMode.h"
#include "tables/ToolKind.h"
#include "time/threads.h"
#include "views/KXProgressInfoIndicator.h"

#include <QMouseEvent>

static const bool registered = registerClass<KXPreviewViewController, KXViewController>();

KXPreviewViewController::KXPreviewViewController() = default;
KXPreviewViewController::~KXPreviewViewController() { m_tool = nullptr; } // before the view ends

// ---- the view

QWidget* KXPreviewViewController::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins({});
    rows->setSpacing(0);
    rows->addWidget(m_compareViewController.contentView(), 1);
    rows->addWidget(previewAdditionalToolbar.view());

    imageView = new KXImageView(canDrawWithOpenGL());
    imageView->setObjectName("imageView");
    compareImageView = new KXImageView(false);
    compareImageView->setObjectName("compareImageView");
    gridView = new KXGridView(view);
    m_scaleLabel = new ScaleLabel(view);
    m_beforeLabel = new OverlayLabel(localized("Before"), view);
    m_beforeLabel->setObjectName("beforeLabel");
    m_beforeLabel->hide();
    m_beginDrawController.view()->setParent(view);
    return view;
}

void KXPreviewViewController::viewDidLoad()
{
    imageView->setSyncView(compareImageView);
    imageView->delegate = this;
    m_compareViewController.setMainView(imageView);
    m_compareViewController.setCompareView(compareImageView);
    // Both views show the same places, so the main one can answer all clicks.
    m_compareViewController.compareViewContainer->setAttribute(Qt::WA_TransparentForMouseEvents);
    gridView->hide();
    setBackgroundColor(KXBackgroundColors::savedSelectedColorIndex());

    m_road = std::make_unique<PreviewRoad>(*imageView, *compareImageView);
    m_road->processingDidChange = [this](bool isProcessing) { setProcessing(isProcessing); };
}

void KXPreviewViewController::viewWillAppear()
{
    m_screenProfile.follow(view()->window()->windowHandle());
}

void KXPreviewViewController::showColorsByProfile(const QByteArray& icc)
{
    const auto show = m_guard([this, icc](const ScreenColors::Ref& screen) {
        if (icc != m_screenProfile.icc()) // the next one is on its way
            return;
        imageView->setScreenColors(screen);
        setScreenColorsOf(*view(), screen);
    });
    performBackgroundBlock([icc] { return ScreenColors::fromICC(icc); }, show);
}

void KXPreviewViewController::viewDidLayout()
{
    layoutOverPicture();
    if (mainModel)
        storeZoom(); // in a smaller view there may be a smaller zoom
}

void KXPreviewViewController::layoutOverPicture()
{
    const auto fromTop = [this](const QRectF& frame) {
        return frame.translated(0, imageView->height() - frame.bottom() - frame.top());
    };
    const QRectF picture = fromTop(imageView->frameForImageVisiblePart());
    const auto [pixels, toView] = imageView->seenPicture();
    m_compareViewController.setMainViewContentFrame(
        fromTop(toView.mapRect(QRectF(QPointF(), pixels))));
    gridView->setGeometry(picture.toAlignedRect());
    m_beginDrawController.view()->setGeometry(imageView->rect());

    const auto place = [this](OverlayLabel* label, int top) {
        const QSize size = label->sizeHint();
        label->setGeometry(QRect({(imageView->width() - size.width()) / 2, top}, size));
    };
    place(m_beforeLabel,
        int(std::max(picture.top(), imageView->coveredAbove())) + OverlayLabel::margin);
    place(m_scaleLabel,
        imageView->height() - m_scaleLabel->sizeHint().height() - OverlayLabel::margin);
}

// ---- the document

void KXPreviewViewController::setMainModel(std::shared_ptr<KXDocument> document)
{
    view();
    if (document && document == mainModel.lock()) // without one, the old one may have ended before
        return;
    KXViewController::setMainModel(document);
    setTool(nullptr); // unheard: a change of mode that waited for it may go on
    m_compareViewController.setMainModel(document);
    m_road->setMainModel(document);
    if (!document)
        return;
    setBackgroundColor(KXBackgroundColors::savedSelectedColorIndex());
    storeZoom();
    enterMode(currentMode());
    showBefore(document->appState()->isQuickCompareEnabled());
    m_road->setWorkingProcessor(document->imageProcessor());
}

std::vector<KXNotificationObserver> KXPreviewViewController::notificationObserversForMainModel()
{
    const auto document = mainModel.lock();
    const auto& state = document->appState();
    return {
        {kKXTransitChangeCheckNotification, state,
            [this](bool appliesChanges) {
                if (m_tool)
                    m_tool->finish(appliesChanges);
            }},
        {kKXTransitPreEscapeNotification, state, [this] { setTool(nullptr); }},
        {kKXForceShowSubbar, state,
            [this] {
                if (!m_tool) // called off when the tool had ended already
                    enterMode(currentMode());
            }},
        {kKXTransitPreEnterNotification, state,
            [this] {
                mainModel->appState()->setQuickCompareEnabled(false);
                enterMode(mainModel->appState()->toMode());
            }},
        {kKXTransitEndNotification, state,
            [] { postNotificationName(KXCursorDidChangeNotification); }},

        {KXDocumentNotification::loadStarted, document,
            [this] { m_road->setWorkingProcessor(mainModel->imageProcessor()); }},
        {KXDocumentNotification::loadCompleted, document,
            [this] { m_scaleLabel->showImageScale(imageView->shownScale()); }},
        {KXDocumentNotification::hasNews, document,
            [this](const QString& text) {
                m_scaleLabel->showNews(text);
                layoutOverPicture();
            }},
        {kKXPreviewConfigureOriginalImageNotification, state,
            [this] { m_road->configureWithProcessor(m_road->workingProcessor()); }},
        {kKXWorkingProcessorDidChange, state,
            [this] {
                if (const auto processor = mainModel->appState()->workingProcessor())
                    m_road->setWorkingProcessor(processor);
            }},
        {KXCroppedLowResShouldBeUpdatedNotification, state,
            [this] { m_road->croppedLowResShouldBeUpdatedASAP(); }},
        {KXOverlayPixelsTypeDidChangeNotification, state->settings<KXOverlayPixelsManager>(),
            [this] { m_road->overlayPixelsTypeDidChange(); }},
        {kKXClippedPixelsModeDidChangeNotification, state,
            [this] {
                mainModel->appState()->setQuickCompareEnabled(false); // it would hide them
                m_road->clippedPixelsModeDidChange();
            }},

        {zoomRequested, state, [this](const ZoomRequest& request) { zoom(request); }},
        {kKXTopbarQuickCompareNotification, state,
            [this](bool isOn) { quickCompareDidClick(isOn); }},
        {kKXTopbarCompareNotification, state, [this](bool isOn) { compareDidClick(isOn); }},
        // Who edits wants to see it. Of any processor: a tool may work on its own.
        {kKXImageProcessorStateDidChange, {},
            [this] {
                if (mainModel)
                    mainModel->appState()->setQuickCompareEnabled(false);
            }},
        {kKXToolbarFocusAreaAppearanceNotification, state,
            [this](const MakeCanvasTool& makeTool) { showAboveHand(makeTool); }},
        {kKXSliderViewHighlightedNotification, document,
            [this](bool isHighlighted) { setGridVisible(isHighlighted); }},
    };
}

quint64 KXPreviewViewController::currentMode() const
{
    return mainModel ? mainModel->appState()->currentMode() : quint64(KXModeUnknown);
}

// Tools bring what they need on the canvas; without them it is the hand's.
void KXPreviewViewController::enterMode(quint64 mode)
{
    mainModel->appState()->shouldFitReconfiguredImageToScreen = true;
    m_compareViewController.setBeforeAfterLabelsVisible(mode != KXModeDenoise);
    if (mode == KXModeDenoise) // opens with a divided picture
        m_compareViewController.resetSplitFactor();
    changeCompareModeTo(mode == KXModeHand && mainModel->appState()->isCompareEnabled());
    if (const auto& makeTool = toolOfMode(mode).canvasTool)
        setTool(makeTool(canvas()));
}

// Without a mode: as long as it is shown, it has the pointer before the hand.
void KXPreviewViewController::showAboveHand(const MakeCanvasTool& makeTool)
{
    if (currentMode() != KXModeHand)
        return;
    setTool(nullptr);
    if (makeTool)
        setTool(makeTool(canvas()));
}

Canvas KXPreviewViewController::canvas()
{
    return {mainModel.lock(), *imageView, *m_road, m_beginDrawController, previewAdditionalToolbar};
}

void KXPreviewViewController::setTool(std::unique_ptr<CanvasTool> tool)
{
    imageView->setTool(tool.get());
    m_road->tool = tool.get();
    if (!tool) // a new one has told already how it begins
        m_beginDrawController.setMessage({});
    m_tool = std::move(tool); // the former one ends now
    if (m_tool)
        m_tool->pictureDidMove(); // perhaps while the tool was made
}

// ---- before and after

void KXPreviewViewController::changeCompareModeTo(int mode)
{
    m_compareViewController.setCompareMode(mode);
    m_road->setSplitCompare(mode == 1);
}

void KXPreviewViewController::compareDidClick(bool isOn)
{
    changeCompareModeTo(isOn);
    imageView->setFocus();
}

// For its time it takes the place of the divided picture, which most tools don't have.
void KXPreviewViewController::quickCompareDidClick(bool isOn)
{
    changeCompareModeTo(mainModel->appState()->isCompareEnabled()
        && KXUserInterfaceService::sharedInstance().enabled(KXUIIdToggleCompare, currentMode()));
    showBefore(isOn);
}

void KXPreviewViewController::showBefore(bool isOn)
{
    imageView->setCompareVisible(isOn);
    m_beforeLabel->setVisible(isOn);
    layoutOverPicture(); // a strip may have come over it
}

// ---- zoom

void KXPreviewViewController::zoom(const ZoomRequest& request)
{
    switch (request.type) {
    case ZoomType::In:
        return imageView->zoomIn();
    case ZoomType::Out:
        return imageView->zoomOut();
    case ZoomType::OriginalSize:
        return imageView->zoomToPercentage(100);
    case ZoomType::Fit:
        return imageView->fitToScreen(request.isAnimated);
    case ZoomType::DoubleSize:
        return imageView->zoomToPercentage(200);
    case ZoomType::Percent:
        if (request.percent > 0)
            imageView->zoomToPercentage(request.percent);
    }
}

void KXPreviewViewController::storeZoom()
{
    const auto& state = mainModel->appState();
    state->isFitToScreen = imageView->isFit();
    state->isZoomInAvailable = imageView->isZoomInAvailable();
    state->isZoomOutAvailable = imageView->isZoomOutAvailable();
    state->imageScale = imageView->shownScale();
}

void KXPreviewViewController::didChangeZoom()
{
    if (!mainModel)
        return;
    storeZoom();
    postNotificationName(KXZoomChangeNotification, mainModel.lock());
    m_scaleLabel->showImageScale(imageView->shownScale());
    layoutOverPicture(); // the label is as wide as its text
    gridView->isVisibleBeforeZoom = gridView->isVisibleBeforeZoom || gridView->isVisible();
    gridView->hide();
}

void KXPreviewViewController::didEndAnimation()
{
    if (std::exchange(gridView->isVisibleBeforeZoom, false))
        setGridVisible(true);
}

void KXPreviewViewController::didUpdateRegion()
{
    layoutOverPicture();
    if (m_road)
        m_road->didUpdateRegion();
    if (m_tool)
        m_tool->pictureDidMove();
}

void KXPreviewViewController::setGridVisible(bool isVisible)
{
    layoutOverPicture();
    gridView->setVisible(isVisible);
}

// ---- work that takes a while

void KXPreviewViewController::setProcessing(bool isProcessing)
{
    constexpr double secondsThatNeedNoWord = 0.5;
    if (!isProcessing) {
        m_progressInfo.cancel();
        KXProgressInfoIndicator::hideProgress();
    } else if (!m_progressInfo.isPending()) {
        m_progressInfo.start(secondsThatNeedNoWord, [this] {
            KXProgressInfoIndicator::showProgressForView(view(), localized("Image processing..."));
        });
    }
}

// ---- what surrounds the picture

void KXPreviewViewController::setBackgroundColor(int index)
{
    if (mainModel)
        mainModel->appState()->selectedBackgroundColorIdx = index;
    const QColor color = KXBackgroundColors::itemAtIndex(index).color;
    imageView->setBackgroundColor(color);
    compareImageView->setBackgroundColor(color);
}

namespace {

struct ColorChoice : KXColorSelectionMenuDelegate {
    std::function<void(int index)> choose;

    void colorSelectionMenu(
        KXColorSelectionMenu*, const KXColorSelectionMenuItem&, int ofIndex) override
    {
        choose(ofIndex);
    }
};

} // namespace

std::shared_ptr<KXColorSelectionMenu> KXPreviewViewController::backgroundColorMenu()
{
    const auto choice = std::make_shared<ColorChoice>();
    choice->choose = m_guard([this](int index) { setBackgroundColor(index); });
    const auto menu = KXBackgroundColorSelectionMenu::menuWithType(0, choice);
    menu->closeCallback = [choice] {}; // the menu itself doesn't keep it
    menu->selectItemWithIndex(mainModel
            ? mainModel->appState()->selectedBackgroundColorIdx // another window may have its own
            : KXColorSelectionMenu::kSavedIndex);
    return menu;
}

void KXPreviewViewController::showBackgroundColorMenu(const KXMouseEvent& event)
{
    m_backgroundColors = backgroundColorMenu();
    const QPointF place(event.location.x(), imageView->height() - event.location.y());
    const QMouseEvent click(QEvent::MouseButtonPress, place, imageView->mapToGlobal(place),
        Qt::RightButton, Qt::RightButton, event.modifiers);
    m_backgroundColors->show(imageView, &click);
}

// ---- the pointer

void KXPreviewViewController::didReceiveRightClick(const KXMouseEvent& event, bool insidePreview)
{
    if (!insidePreview)
        showBackgroundColorMenu(event);
}

void KXPreviewViewController::didScrollWheelUp(bool isUp)
{
    KXUIReaction(*mainModel).reactionMark(isUp ? KXUIIdBrushSizeInc : KXUIIdBrushSizeDec);
}

bool KXPreviewViewController::isDrawing()
{
    return mainModel && mainModel->appState()->brushInUse();
}

bool KXPreviewViewController::canNavigate()
{
    return KXUserInterfaceService::sharedInstance().enabled(KXUIIdZoomIn, currentMode());
}

bool KXPreviewViewController::passesMouseEvents() { return currentMode() == KXModeTransit; }
