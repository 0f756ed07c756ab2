#include "window/KXMainViewController.h"

#include "canvas/KXPreviewViewController.h"
#include "classes/classes.h"
#include "document/KXInjectorService.h"
#include "hosts/KXSPluginModeManager.h"
#include "pictures/PictureMemory.h"
#include "tables/KXMode.h"
#include "theme/theme.h"
#include "time/threads.h"
#include "tools/KXOptionSegmentViewController.h"
#include "tools/masks/KXBrushSettings.h"
#include "views/KXAbstractBackgroundView.h"
#include "views/subviews.h"
#include "window/KXWindow.h"
#include "window/fileDrops.h"

// ---- the panels

static QBoxLayout* addLayout(QBoxLayout* around, QBoxLayout* layout)
{
    layout->setSpacing(1); // the window shows between the panels
    around->addLayout(layout, 1);
    return layout;
}

QWidget* KXMainViewController::makeView()
{
    auto* view = new KXAbstractBackgroundView;
    view->setBackgroundColor(theme().line);
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins(0, 1, 0, 0);
    rows->setSpacing(1);
    QBoxLayout* columns = addLayout(rows, new QHBoxLayout);

    QBoxLayout* left = addLayout(columns, new QVBoxLayout);
    QBoxLayout* middle = addLayout(left, new QHBoxLayout);
    auto* canvas = new QGridLayout; // the options lie over the picture
    middle->addLayout(canvas, 1);
    addOutlet(canvas, previewContainer, "previewContainer");
    canvas->addWidget(optionContainer = new KXContainer, 0, 0, Qt::AlignTop);
    optionContainer->setObjectName("optionContainer");
    canvas->addWidget(filtersCatalogContainer = new KXContainer, 0, 0, Qt::AlignRight);
    filtersCatalogContainer->setObjectName("filtersCatalogContainer");
    filtersCatalogContainer->hide();
    addOutlet(middle, navigationContainer, "navigationContainer");
    addOutlet(left, presetContainer, "presetContainer");
    addOutlet(columns, toolContainer, "toolContainer");
    addOutlet(rows, touchContainer, "touchContainer");

    addPanel(optionContainer, "KXOptionSegmentProtocol");
    addPanel(previewContainer, "KXPreviewProtocol");
    addPanel(navigationContainer, "KXNavigationToolProtocol");
    addPanel(presetContainer, "KXPresetViewProtocol");
    addPanel(toolContainer, "KXToolbarProtocol");
    addPanel(touchContainer, "KXTouchBarProtocol");
    optionHandler().didChange = [this] { keepPictureBelowOptions(); };
    addFileDrops(view);
    return view;
}

void KXMainViewController::addPanel(KXContainer* container, const char* protocol)
{
    const auto panel = KXInjectorService::makeInstanceByProtocol<KXViewController>(protocol);
    container->setVisible(container == previewContainer); // the others come with a document
    if (!panel)
        return;
    container->addContentWithFitToSize(panel->contentView());
    m_panels[container] = panel;
}

std::shared_ptr<KXPreviewViewController> KXMainViewController::previewHandler() const
{
    return std::dynamic_pointer_cast<KXPreviewViewController>(m_panels.at(previewContainer));
}

KXOptionSegmentViewController& KXMainViewController::optionHandler() const
{
    return dynamic_cast<KXOptionSegmentViewController&>(*m_panels.at(optionContainer));
}

// ---- the document

void KXMainViewController::setMainModel(std::shared_ptr<KXDocument> model)
{
    KXViewController::setMainModel(model);
    contentView();
    for (const auto& [container, panel] : m_panels)
        panel->setMainModel(model);
    if (model)
        adjustPanels();
}

std::vector<KXNotificationObserver> KXMainViewController::notificationObserversForMainModel()
{
    const auto state = mainModel->appState();
    return {
        {kKXTransitPreEscapeNotification, state,
            [this](const Transit& transit) {
                if (transit.fromMode == KXModeUnknown || transit.fromMode == KXModeLoad)
                    openImageShow(false);
                if (transit.fromMode == KXModeOnboarding)
                    hideOnboarding();
            }},
        {kKXTransitPreEnterNotification, state,
            [this](const Transit& transit) {
                if (transit.toMode == KXModeLoad)
                    openImageShow(true);
                if (transit.toMode == KXModeOnboarding)
                    startOnboarding();
            }},
        {kKXTransitEndNotification, state, [this] { validateMaskVisibility(); }},
        {kKXBrushSettingsShowMaskDidChangeNotification, state->settings<KXBrushSettings>(),
            [this] { validateMaskVisibility(); }},
        {kKXTopbarCompareNotification, state,
            [state](bool isOn) {
                if (isOn) // the color of a mask would hide what is compared
                    state->settings<KXBrushSettings>()->setShowMask(false);
            }},
        {kKXTopbarPresetsVisibleChangeStateNotification, state, [this] { adjustPanels(); }},
        {kKXTopbarAdjustersVisibleChangeStateNotification, state, [this] { adjustPanels(); }},
        {kKXFilterCatalogDidChangeVisibility, state, [this] { adjustPanels(); }},
        {kKXTouchStripDidChangeVisibility, state, [this] { adjustPanels(); }},
        {kKXImageFullScreenDidChangeNotification, state, [this] { imageFullScreenDidChange(); }},
        // Of any history: a tool may have its own for a while.
        {KXHistoryCurrentLevelDidChangeNotification, {}, [this] { showEditedMark(); }},
        {KXHistoryLastSavedLevelDidChangeNotification, {}, [this] { showEditedMark(); }},
        {KXMainModelDidChangeHistoryManagerNotification, mainModel, [this] { showEditedMark(); }},
    };
}

void KXMainViewController::adjustPanels()
{
    const auto state = mainModel->appState();
    const auto show
        = [&](KXContainer* container, bool isShown, const char* notification = nullptr) {
              const bool wasHidden = container->isHidden();
              container->setVisible(
                  isShown && !state->isImageFullScreen() && m_panels.contains(container));
              if (notification && container->isHidden() != wasHidden)
                  postNotificationName(notification, mainModel);
          };
    show(optionContainer, true);
    show(navigationContainer, true);
    show(presetContainer, state->isPresetsVisible(), KXPresetsPanelDidChangeVisibilityNotification);
    show(toolContainer, state->isAdjustersVisible(), KXAdjustPanelDidChangeVisibilityNotification);
    show(touchContainer, state->isTouchStripVisible());
    if (state->isFilterCatalogVisible() && !m_panels.contains(filtersCatalogContainer)) {
        addPanel(filtersCatalogContainer, "KXEffectSelectionProtocol");
        m_panels[filtersCatalogContainer]->setMainModel(mainModel.lock());
    }
    show(filtersCatalogContainer, state->isFilterCatalogVisible());
    keepPictureBelowOptions();
}

void KXMainViewController::keepPictureBelowOptions()
{
    const bool isCovered = !optionContainer->isHidden() && optionHandler().currentContainer;
    previewHandler()->imageView->setCoveredAbove(
        isCovered ? KXOptionSegmentViewController::height : 0);
}

void KXMainViewController::imageFullScreenDidChange()
{
    if (auto* window = dynamic_cast<KXWindow*>(contentView()->window()))
        window->switchImageFullScreen();
    adjustPanels();
    mainModel->appState()->zoomWithType(ZoomType::Fit, false);
}

void KXMainViewController::validateMaskVisibility()
{
    const auto state = mainModel->appState();
    if (const auto processor = mainModel->imageProcessor())
        processor->setShowMask(state->settings<KXBrushSettings>()->showMask()
            && belongsTo(state->currentMode(), ModeFamily::Mask));
}

void KXMainViewController::showEditedMark()
{
    if (auto* window = dynamic_cast<KXWindow*>(contentView()->window()))
        window->setWindowModified(mainModel->isDocumentEdited());
}

// ---- the start screen

void KXMainViewController::openImageShow(bool isShown)
{
    // A next picture is faster in the memory of the one before, which goes back when none follows.
    // By then, renders that were given up have let go of theirs, too.
    m_returnOfMemory.cancel();
    if (isShown)
        m_returnOfMemory.start(1, [] { performBackgroundBlock(&PictureMemory::giveBack, [] {}); });

    if (!isShown) {
        m_openImageHandler = nullptr;
    } else if (!m_openImageHandler && !KXSPluginModeManager::sharedManager().isPluginMode()) {
        m_openImageHandler = KXInjectorService::makeInstanceByProtocol<KXViewController>(
            "KXOpenImageControllerProtocol", mainModel.lock());
        if (m_openImageHandler)
            embedInContainer(m_openImageHandler->contentView(), contentView());
    }
}

// ---- the first start

void KXMainViewController::startOnboarding()
{
    if (!onboardingController)
        onboardingController = KXInjectorService::makeInstanceByProtocol<KXViewController>(
            "KXOnboardingViewControllerProtocol");
    onboardingController->setMainModel(mainModel.lock());
    embedInContainer(onboardingController->contentView(), contentView());
}

// A button of its own has ended it.
void KXMainViewController::hideOnboarding()
{
    onboardingController->contentView()->hide();
    callLater(0, [ended = std::exchange(onboardingController, nullptr)] {});
}
