#pragma once

#include "editors/ListWithOperation.h"

// The editor of the softener for skin. It also learns from colors that are picked from the picture:
// what is skin, and what only looks like it.
class KXSkinSoftenerEffectViewController : public ListWithOperation {
public:
    KXButton *includedColorsPipette = nullptr, *excludedColorsPipette = nullptr;

protected:
    quint64 modeForEffect() const override;
    std::shared_ptr<KXFilterSettings> effectSettings() override;
    void addButtons(QBoxLayout* row) override;
};
