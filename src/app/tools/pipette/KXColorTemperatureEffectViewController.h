#pragma once

#include "controls/MenuButton.h"
#include "editors/KXSegmentModeEffectViewController.h"

// The editor of the white balance: presets, a pipette for something grey, and both values.
class KXColorTemperatureEffectViewController : public KXSegmentModeEffectViewController {
public:
    MenuButton* collectionButton = nullptr;

protected:
    QWidget* makeView() override;
    void updateUI() override;
    quint64 modeForEffect() const override;
    std::shared_ptr<KXFilterSettings> effectSettings() override;

private:
    std::shared_ptr<KXSuperMenu> makeCollectionMenu();
    void collectionSelected(const std::shared_ptr<const KXEffectPreset>& preset);
};
