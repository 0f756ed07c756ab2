#pragma once

#include "controllers/KXContainer.h"
#include "document/KXViewController.h"
#include "time/KXDelayedCall.h"

class KXOptionSegmentViewController;
class KXPreviewViewController;

// The looks or the side panel came or went, object: the document.
inline constexpr char KXPresetsPanelDidChangeVisibilityNotification[]
    = "KXPresetsPanelDidChangeVisibilityNotification";
inline constexpr char KXAdjustPanelDidChangeVisibilityNotification[]
    = "KXAdjustPanelDidChangeVisibilityNotification";

// What fills the window below its top bar: the picture with tools and side panel at its right and
// the looks and the touch strip below it, or the start screen while there is none. A panel that the
// program doesn't have takes no room.
class KXMainViewController : public KXViewController {
public:
    KXContainer *optionContainer = nullptr, *previewContainer = nullptr,
                *filtersCatalogContainer = nullptr, *navigationContainer = nullptr,
                *presetContainer = nullptr, *toolContainer = nullptr, *touchContainer = nullptr;

    void setMainModel(std::shared_ptr<KXDocument> model) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

    std::shared_ptr<KXPreviewViewController> previewHandler() const;

    std::shared_ptr<KXViewController> onboardingController; // only while shown; else the tour comes

protected:
    QWidget* makeView() override;

private:
    KXOptionSegmentViewController& optionHandler() const;
    void addPanel(KXContainer* container, const char* protocol);
    void adjustPanels();
    void keepPictureBelowOptions();
    void openImageShow(bool isShown);
    void startOnboarding();
    void hideOnboarding();
    void imageFullScreenDidChange();
    void validateMaskVisibility();
    void showEditedMark();

    std::shared_ptr<KXViewController> m_openImageHandler; // the start screen, only while shown
    KXDelayedCall m_returnOfMemory; // that pictures have used
    std::map<KXContainer*, std::shared_ptr<KXViewController>> m_panels;
};
