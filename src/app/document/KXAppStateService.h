#pragma once

#include "document/KXAppStateHelper.h"
#include "document/KXEventMonitor.h"
#include "document/KXFilterSettingsProtocol.h"
#include "document/KXModeMachine.h"
#include "document/appStateNotifications.h"

#include <QPointer>
#include <QWidget>

#include <limits>
#include <typeindex>

class KXImage;
class KXImageEffect;
class KXImageProcessor;
class ToolBrush;

// The document, which carries out the command that a changed panel stands for.
class KXAppStateDelegateProtocol {
public:
    virtual ~KXAppStateDelegateProtocol() = default;
    virtual void reactionMark(int mark) = 0;
};

// What the editor shows of one document, and how: its mode, panels, comparison, clipping marks and
// the settings of its tools. Changes are told by the notifications of appStateNotifications.h.
class KXAppStateService : public KXModeMachine {
public:
    KXAppStateService();

    KXAppStateDelegateProtocol* delegate = nullptr;
    QPointer<QWidget> currentWindow;

    // Panels. Those that a mode hides for a while are not saved.
    bool isHistogramVisible() const { return m_isHistogramVisible; }
    void setHistogramVisible(bool isVisible);
    bool isLayersVisible() const { return m_isLayersVisible; }
    void setLayersVisible(bool isVisible);
    bool isPresetsVisible() const { return m_isPresetsVisible; }
    void setPresetsVisible(bool isVisible, bool saveToDefaults = false);
    bool isAdjustersVisible() const { return m_isAdjustersVisible; }
    void setAdjustersVisible(bool isVisible, bool saveToDefaults = false);
    bool isImageInfoAvailable() const { return m_isImageInfoAvailable; }
    void setImageInfoAvailable(bool isAvailable, bool saveToDefaults = false);
    bool isTouchStripVisible() const { return m_isTouchStripVisible; } // in all modes
    void setTouchStripVisible(bool isVisible);
    bool isFilterCatalogVisible() const { return m_isFilterCatalogVisible; }
    void setFilterCatalogVisible(bool isVisible);
    bool isSingleViewMode() const { return m_isSingleViewMode; } // one filter open at a time
    void setSingleViewMode(bool isSingle);
    bool canShowPanels() const; // in this mode; elsewhere looks and side panel are away
    void collapseAllFilters();
    void expandAllFilters();
    void createNewPreset();

    // The canvas.
    bool isImageFullScreen() const { return m_isImageFullScreen; }
    void setImageFullScreen(bool isFullScreen);
    bool isAnimating() const { return m_isAnimating; }
    void setAnimating(bool isAnimating);
    bool isCompareEnabled() const { return m_isCompareEnabled && !m_isQuickCompareEnabled; }
    void setCompareEnabled(bool isEnabled);
    bool isQuickCompareEnabled() const { return m_isQuickCompareEnabled; }
    void setQuickCompareEnabled(bool isEnabled);
    void zoomWithType(ZoomType type, bool animated = true);
    void zoomWithPercent(double percent);
    void showAboveHand(const MakeCanvasTool& tool); // a control without a mode; null: none
    // The effect that such a control sets, told by the control as it comes and goes.
    std::shared_ptr<KXImageEffect> effectAboveHand() const { return m_effectAboveHand.lock(); }
    void setEffectAboveHand(const std::shared_ptr<KXImageEffect>& effect);
    void gradientToolAddModeButtonClicked();
    void gradientToolSubtractModeButtonClicked();
    void radialGradientToolInvertButtonClicked();

    // Kept by the canvas for menus and buttons.
    bool isFitToScreen = false, isZoomInAvailable = false, isZoomOutAvailable = false;
    bool shouldFitReconfiguredImageToScreen = false;
    double imageScale = 0;
    qint64 selectedBackgroundColorIdx = std::numeric_limits<qint64>::max(); // the maximum: none

    // Marks on pixels that are black (cold) or white (hot); only some modes show them.
    bool isColdPixelsShown() const { return m_isColdPixelsShown; }
    void setColdPixelsShown(bool isShown);
    bool isHotPixelsShown() const { return m_isHotPixelsShown; }
    void setHotPixelsShown(bool isShown);
    bool isClippedPixelsShown() const { return m_isColdPixelsShown || m_isHotPixelsShown; }
    void setClippedPixelsShown(bool isShown);
    bool isClippedPixelsModeAvailable() const { return m_isClippedPixelsModeAvailable; }
    void setClippedPixelsModeAvailable(bool isAvailable);

    // The picture. News of it comes on the main thread, whoever sets it.
    std::shared_ptr<KXImageProcessor> workingProcessor() const { return m_workingProcessor; }
    void setWorkingProcessor(std::shared_ptr<KXImageProcessor> processor); // the tools work on it
    void configureWithOriginalImage(const std::shared_ptr<KXImage>& image);
    bool isCroppedBackgroundValid() const { return m_isCroppedBackgroundValid; }
    void setCroppedBackgroundValid(bool isValid);
    void setCroppedLowResShouldBeUpdated();

    // What a tool, a filter or the canvas keeps with the document, found by its type and made when
    // it is first asked for.
    template <class Settings> Settings* settings()
    {
        auto& kept = m_settings[typeid(Settings)];
        if (!kept)
            kept = std::make_shared<Settings>();
        return static_cast<Settings*>(kept.get());
    }

    ToolBrush* brushInUse() { return brushOfMode(currentMode()); } // null: that of no tool

    // Settings of the effect that is edited on the canvas, set by its editor. As another effect's
    // they read as null.
    std::shared_ptr<KXFilterSettingsProtocol> currentModeFilterSettings;
    template <class Settings> std::shared_ptr<Settings> effectSettings() const
    {
        return std::dynamic_pointer_cast<Settings>(currentModeFilterSettings);
    }

    void leaveEffect(); // if one is edited on the canvas or in a panel over the filters

    // How much of the editor a new user wants to see; 0 when nothing was chosen.
    quint64 userLevel = 0;
    void adjustPanelsForUserLevels();

protected:
    void saveAdjustersPresetsMode() override;
    void restoreAdjustersPresets() override;
    void transitDidEnd(quint64 fromMode) override;

private:
    ToolBrush* brushOfMode(quint64 mode);
    void react(int mark);
    void post(const char* name);

    KXAppStateHelper m_panelsStateManager;
    bool m_isHistogramVisible, m_isLayersVisible, m_isSingleViewMode, m_isImageInfoAvailable,
        m_isPresetsVisible, m_isAdjustersVisible;
    bool m_savedPresetsVisibility, m_savedAdjustersVisibility; // when the hand was last left
    bool m_isTouchStripVisible;
    bool m_isFilterCatalogVisible = false;

    bool m_isImageFullScreen = false, m_isAnimating = false;
    bool m_isCompareEnabled = false, m_isQuickCompareEnabled = false;
    std::weak_ptr<KXImageEffect> m_effectAboveHand;
    bool m_isClippedPixelsModeAvailable = false;
    bool m_isColdPixelsShown = false, m_isHotPixelsShown = false;
    bool m_savedColdPixelsShown = false, m_savedHotPixelsShown = false;

    std::shared_ptr<KXImageProcessor> m_workingProcessor;
    bool m_isCroppedBackgroundValid = false;

    std::unordered_map<std::type_index, std::shared_ptr<void>> m_settings;
    KXEventMonitor m_eventMonitor;
};
