#include "document/KXAppStateService.h"

#include "looks/KXWorkspaceService.h"
#include "notifications/KXNotification.h"
#include "tables/KXUIMark.h"
#include "tables/ToolBrush.h"
#include "tables/ToolKind.h"

// An effect's mode leaves the panels as they are.
static constexpr ModeFamilies showsPanels = ModeFamily::Hand | ModeFamily::Mask | ModeFamily::Lens;

KXAppStateService::KXAppStateService()
    : m_isHistogramVisible(m_panelsStateManager.panelStateForKey(kKXHistogramVisibilityKey))
    , m_isLayersVisible(m_panelsStateManager.panelStateForKey(kKXLayersVisibilityKey))
    , m_isSingleViewMode(m_panelsStateManager.panelStateForKey(kKXSingleViewModeKey))
    , m_isImageInfoAvailable(m_panelsStateManager.panelStateForKey(KXShowImageInfoKey))
    , m_isPresetsVisible(m_panelsStateManager.panelStateForKey(KXPresetVisibilityKey))
    , m_isAdjustersVisible(m_panelsStateManager.panelStateForKey(KXAdjusterVisibilityKey))
    , m_savedPresetsVisibility(m_isPresetsVisible)
    , m_savedAdjustersVisibility(m_isAdjustersVisible)
    , m_isTouchStripVisible(m_panelsStateManager.panelStateForKey(KXTouchStripVisibilityKey, false))
{
    m_eventMonitor.flagsChanged = [this](auto modifiers) {
        if (ToolBrush* brush = brushInUse())
            brush->flagsChanged(modifiers);
    };
    m_eventMonitor.proximityChanged = [this](auto pointer, bool isEntering) {
        if (ToolBrush* brush = brushInUse())
            brush->proximityChanged(pointer, isEntering);
    };
}

void KXAppStateService::react(int mark)
{
    if (delegate)
        delegate->reactionMark(mark);
}

void KXAppStateService::post(const char* name) { postNotificationName(name, this); }

// Panels

void KXAppStateService::setHistogramVisible(bool isVisible)
{
    m_isHistogramVisible = isVisible;
    m_panelsStateManager.setPanelState(isVisible, kKXHistogramVisibilityKey);
    post(kKXToolbarUpdateNotification);
    react(KXUIIdHisto);
}

void KXAppStateService::setLayersVisible(bool isVisible)
{
    m_isLayersVisible = isVisible;
    m_panelsStateManager.setPanelState(isVisible, kKXLayersVisibilityKey);
    post(kKXToolbarUpdateNotification);
    react(KXUIIdLayersVisible);
}

void KXAppStateService::setPresetsVisible(bool isVisible, bool saveToDefaults)
{
    if (isVisible == m_isPresetsVisible)
        return;
    m_isPresetsVisible = isVisible;
    react(KXUIIdPresetsVisible);
    if (saveToDefaults)
        m_panelsStateManager.setPanelState(isVisible, KXPresetVisibilityKey);
    postNotificationName(kKXTopbarPresetsVisibleChangeStateNotification, this, isVisible);
}

void KXAppStateService::setAdjustersVisible(bool isVisible, bool saveToDefaults)
{
    if (isVisible == m_isAdjustersVisible)
        return;
    react(KXUIIdAdjustersVisible); // still sees the old state, and leaves an effect that it ends
    m_isAdjustersVisible = isVisible;
    if (saveToDefaults)
        m_panelsStateManager.setPanelState(isVisible, KXAdjusterVisibilityKey);
    postNotificationName(kKXTopbarAdjustersVisibleChangeStateNotification, this, isVisible);
    if (!isVisible)
        setFilterCatalogVisible(false); // else Escape would go to what nobody sees
}

void KXAppStateService::setImageInfoAvailable(bool isAvailable, bool saveToDefaults)
{
    if (isAvailable == m_isImageInfoAvailable)
        return;
    m_isImageInfoAvailable = isAvailable;
    if (saveToDefaults)
        m_panelsStateManager.setPanelState(isAvailable, KXShowImageInfoKey);
    post(kKXAppStateShowInfoChangeNotification);
}

void KXAppStateService::setTouchStripVisible(bool isVisible)
{
    m_isTouchStripVisible = isVisible;
    m_panelsStateManager.setPanelState(isVisible, KXTouchStripVisibilityKey);
    post(kKXTouchStripDidChangeVisibility);
}

void KXAppStateService::setFilterCatalogVisible(bool isVisible)
{
    if (isVisible == m_isFilterCatalogVisible)
        return;
    m_isFilterCatalogVisible = isVisible;
    post(kKXFilterCatalogDidChangeVisibility);
    react(KXUIIdFilterAdd);
}

void KXAppStateService::setSingleViewMode(bool isSingle)
{
    if (isSingle == m_isSingleViewMode)
        return;
    m_isSingleViewMode = isSingle;
    if (isSingle) {
        collapseAllFilters();
        post(kKXSingleViewModeNotification);
    }
    m_panelsStateManager.setPanelState(isSingle, kKXSingleViewModeKey);
}

bool KXAppStateService::canShowPanels() const
{
    return belongsTo(currentMode(), showsPanels | ModeFamily::Effect);
}

void KXAppStateService::collapseAllFilters() { post(kKXCollapseAllFiltersNotification); }

void KXAppStateService::expandAllFilters()
{
    setSingleViewMode(false);
    post(kKXExpandAllFiltersNotification);
}

void KXAppStateService::createNewPreset() { post(kKXToolbarCreateNewPresetNotification); }

void KXAppStateService::saveAdjustersPresetsMode()
{
    if (!belongsTo(currentMode(), showsPanels))
        return;
    m_savedAdjustersVisibility = m_isAdjustersVisible;
    m_savedPresetsVisibility = m_isPresetsVisible;
}

void KXAppStateService::restoreAdjustersPresets()
{
    if (belongsTo(fromMode(), ModeFamily::Effect) && toMode() == modeService().navigationMode())
        return;
    const bool hasPanels = belongsTo(toMode(), showsPanels | ModeFamily::Effect);
    setAdjustersVisible(hasPanels && m_savedAdjustersVisibility);
    setPresetsVisible(hasPanels && m_savedPresetsVisibility);
}

void KXAppStateService::transitDidEnd(quint64 fromMode)
{
    if (ToolBrush* brush = brushOfMode(fromMode)) { // what is let go from now on is told to others
        brush->flagsChanged({});
        brush->proximityChanged(QPointingDevice::PointerType::Eraser, false);
    }
    setClippedPixelsModeAvailable(belongsTo(currentMode(), ModeFamily::Hand | ModeFamily::Mask)
        || currentMode() == KXModeDodgeBurn);
    if (!belongsTo(currentMode(), ModeFamily::Effect))
        currentModeFilterSettings = nullptr;
    if (currentMode() == KXModeHand && userLevel != 0) {
        post(KXPresetsShowGroupsPopoverNotification);
        userLevel = 0;
    }
}

void KXAppStateService::adjustPanelsForUserLevels()
{
    if (userLevel == 0)
        return;
    const bool isBeginner = userLevel == 1, isExpert = userLevel > 2;
    m_panelsStateManager.setPanelState(true, KXPresetVisibilityKey);
    m_panelsStateManager.setPanelState(!isBeginner, KXAdjusterVisibilityKey);
    setHistogramVisible(isExpert);
    setLayersVisible(isExpert);
    if (!isBeginner)
        KXWorkspaceService::saveDefaultWorkspaceByIdentifier(isExpert ? "default" : "essentials");
    setCompareEnabled(true);

    // The transit that follows shows them.
    m_savedPresetsVisibility = true;
    m_savedAdjustersVisibility = !isBeginner;
}

// Canvas

void KXAppStateService::setImageFullScreen(bool isFullScreen)
{
    if (std::exchange(m_isImageFullScreen, isFullScreen) != isFullScreen)
        post(kKXImageFullScreenDidChangeNotification);
}

void KXAppStateService::setAnimating(bool isAnimating)
{
    if (std::exchange(m_isAnimating, isAnimating) != isAnimating)
        post(kKXAnimatingStatusDidChange);
}

void KXAppStateService::setCompareEnabled(bool isEnabled)
{
    if (isEnabled)
        setQuickCompareEnabled(false); // it would cover both halves
    if (std::exchange(m_isCompareEnabled, isEnabled) != isEnabled)
        postNotificationName(kKXTopbarCompareNotification, this, isEnabled);
}

void KXAppStateService::setQuickCompareEnabled(bool isEnabled)
{
    if (std::exchange(m_isQuickCompareEnabled, isEnabled) != isEnabled)
        postNotificationName(kKXTopbarQuickCompareNotification, this, isEnabled);
}

void KXAppStateService::zoomWithType(ZoomType type, bool animated)
{
    postNotificationName(zoomRequested, this, {.type = type, .isAnimated = animated});
}

void KXAppStateService::zoomWithPercent(double percent)
{
    postNotificationName(zoomRequested, this, {.type = ZoomType::Percent, .percent = percent});
}

void KXAppStateService::showAboveHand(const MakeCanvasTool& tool)
{
    postNotificationName(kKXToolbarFocusAreaAppearanceNotification, this, tool);
}

void KXAppStateService::setEffectAboveHand(const std::shared_ptr<KXImageEffect>& effect)
{
    m_effectAboveHand = effect;
    post(kKXEffectAboveHandDidChange);
}

void KXAppStateService::gradientToolAddModeButtonClicked()
{
    postNotificationName(kKXMaskChangeModeNotification, this, MaskMode::Add);
}

void KXAppStateService::gradientToolSubtractModeButtonClicked()
{
    postNotificationName(kKXMaskChangeModeNotification, this, MaskMode::Subtract);
}

void KXAppStateService::radialGradientToolInvertButtonClicked()
{
    post(kKXRadialGradientToolDidInvertNotification);
}

// Clipping marks

void KXAppStateService::setColdPixelsShown(bool isShown)
{
    if (isShown == m_isColdPixelsShown)
        return;
    m_isColdPixelsShown = isShown && m_isClippedPixelsModeAvailable;
    post(kKXClippedPixelsModeDidChangeNotification);
}

void KXAppStateService::setHotPixelsShown(bool isShown)
{
    if (isShown == m_isHotPixelsShown)
        return;
    m_isHotPixelsShown = isShown && m_isClippedPixelsModeAvailable;
    post(kKXClippedPixelsModeDidChangeNotification);
}

void KXAppStateService::setClippedPixelsShown(bool isShown)
{
    if (isShown == isClippedPixelsShown())
        return;
    m_isColdPixelsShown = m_isHotPixelsShown = isShown && m_isClippedPixelsModeAvailable;
    post(kKXClippedPixelsModeDidChangeNotification);
}

void KXAppStateService::setClippedPixelsModeAvailable(bool isAvailable)
{
    if (isAvailable == m_isClippedPixelsModeAvailable)
        return;
    // A mode without the marks hides them; coming back shows them again.
    if (!isAvailable) {
        m_savedColdPixelsShown = m_isColdPixelsShown;
        m_savedHotPixelsShown = m_isHotPixelsShown;
    }
    m_isClippedPixelsModeAvailable = isAvailable;
    setColdPixelsShown(isAvailable && m_savedColdPixelsShown);
    setHotPixelsShown(isAvailable && m_savedHotPixelsShown);
}

// Picture

void KXAppStateService::setWorkingProcessor(std::shared_ptr<KXImageProcessor> processor)
{
    if (processor == m_workingProcessor)
        return;
    m_workingProcessor = std::move(processor);
    post(kKXWorkingProcessorDidChange);
}

void KXAppStateService::configureWithOriginalImage(const std::shared_ptr<KXImage>& image)
{
    postNotificationName(kKXPreviewConfigureOriginalImageNotification, this, image);
}

void KXAppStateService::setCroppedBackgroundValid(bool isValid)
{
    if (std::exchange(m_isCroppedBackgroundValid, isValid) != isValid && isValid)
        post(KXCroppedBackgroundDidBecomeValidNotification);
}

void KXAppStateService::setCroppedLowResShouldBeUpdated()
{
    post(KXCroppedLowResShouldBeUpdatedNotification);
}

// Tools

void KXAppStateService::leaveEffect()
{
    if (belongsTo(currentMode(), ModeFamily::Effect))
        transitStartWithRelease(modeService().navigationMode());
    else if (belongsTo(currentMode(), ModeFamily::Lens))
        transitRevert();
}

ToolBrush* KXAppStateService::brushOfMode(quint64 mode)
{
    const auto& brush = toolOfMode(mode).brush;
    return brush ? brush(*this) : nullptr;
}
