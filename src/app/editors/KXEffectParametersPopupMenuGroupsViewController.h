#pragma once

#include "controllers/KXAbstractViewController.h"
#include "editors/KXEffectViewModel.h"
#include "editors/ParameterColumn.h"
#include "editors/PopUpRow.h"

// The parameters of an effect that has them in groups, one of them shown at a time. Which one is
// kept in the effect, as its parameter "SelectedGroup".
class KXEffectParametersPopupMenuGroupsViewController
    : public KXAbstractViewController<KXEffectViewModel>,
      public KXEffectViewModelObservingProtocol {
public:
    void setViewModel(std::shared_ptr<KXEffectViewModel> model) override;

    PopUpRow* groupSelection = nullptr;
    ParameterColumn* parameters = nullptr; // of the selected group

protected:
    QWidget* makeView() override;
    void reloadUI() override;

private:
    std::shared_ptr<KXEffectParameter> selectedGroup() const;
    void groupSelected(int index);
    void effectViewModelEffectParameterDidChange(
        KXEffectViewModel*, std::shared_ptr<KXEffectParameter> changed) override;
};
