#pragma once

#include "controllers/KXAbstractViewController.h"
#include "editors/KXEffectViewModel.h"

#include <QAbstractButton>

// The presets of an effect as a strip of colored cells. The one whose values the effect has is
// marked.
class KXEffectParametersPresetsViewController : public KXAbstractViewController<KXEffectViewModel>,
                                                public KXEffectViewModelObservingProtocol {
public:
    std::vector<QAbstractButton*> cells;

protected:
    QWidget* makeView() override;
    void reloadUI() override;

private:
    void makeCells(const KXEffectPresets& presets);
    void validateCellsSelection();
    void effectViewModelEffectParameterDidChange(
        KXEffectViewModel*, std::shared_ptr<KXEffectParameter>) override;
};
