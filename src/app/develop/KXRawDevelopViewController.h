#pragma once

#include "develop/KXDCPParameterViewController.h"
#include "editors/KXCustomEffectViewController.h"
#include "editors/ParameterTabs.h"

// The development of a camera file, in three tabs: profile, light and tone; the lens; perspective.
class KXRawDevelopViewController : public KXCustomEffectViewController {
public:
    ParameterTabs* segmentedControl = nullptr;

    void setViewModel(std::shared_ptr<KXEffectViewModel> model) override;

protected:
    QWidget* makeView() override;
    void reloadUI() override;
    void updateUI() override;

private:
    QWidget* makeTab(int index);
    void showEmbeddedEditors();

    std::array<QWidget*, 3> m_tabs{}; // made when first shown
    KXDCPParameterViewController m_dcpParameter;
    std::shared_ptr<KXEffectViewController> m_colorTemperature;
};
