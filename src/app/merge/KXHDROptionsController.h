#pragma once

#include "controls/KXButton.h"
#include "document/Exposure.h"
#include "document/KXViewController.h"
#include "merging/KXHDRSettings.h"
#include "popovers/KXSuperPopoverController.h"

// How the exposures are merged: what matters most at hand, the rest in a popover. The next merge
// begins with the same choices.
class KXHDROptionsController : public KXViewController {
public:
    KXHDROptionsController();

    void setExposures(const QList<Exposure>& exposures); // the middle of new ones is the reference
    std::shared_ptr<KXHDRSettings> hdrSettingsModel() const { return m_hdrSettingsModel; }

    KXButton* alignmentButton = nullptr;
    KXButton* optionsButton = nullptr;

protected:
    QWidget* makeView() override;

private:
    void onAlignmentButton();
    void onOptionButton();
    void closePopover();
    void findIsRaw();

    QList<Exposure> m_exposures;
    bool m_isRaw = false; // the first one is a camera file
    const std::shared_ptr<KXHDRSettings> m_hdrSettingsModel;
    std::unique_ptr<KXSuperPopoverController> m_popoverController; // while it is open
};
