#include "editors/KXEffectParametersPopupMenuGroupsViewController.h"

#include "resources/KXSLocalization.h"
#include "theme/theme.h"

QWidget* KXEffectParametersPopupMenuGroupsViewController::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins({});
    rows->setSpacing(0);
    auto* selection = new QVBoxLayout;
    selection->setContentsMargins(theme().margin, 0, theme().margin, 0);
    rows->addLayout(selection);
    addOutlet(selection, groupSelection, "groupSelection");
    addOutlet(rows, parameters, "parameters");
    groupSelection->didChoose = [this](int index) { groupSelected(index); };
    return view;
}

void KXEffectParametersPopupMenuGroupsViewController::setViewModel(
    std::shared_ptr<KXEffectViewModel> model)
{
    if (!model && parameters)
        parameters->leaveParameters();
    KXAbstractViewController::setViewModel(std::move(model));
}

std::shared_ptr<KXEffectParameter>
KXEffectParametersPopupMenuGroupsViewController::selectedGroup() const
{
    return viewModel->effect()->parameterWithIdentifier("SelectedGroup");
}

void KXEffectParametersPopupMenuGroupsViewController::reloadUI()
{
    const auto effect = viewModel->effect();
    if (!effect)
        return;
    QStringList names;
    for (const auto& group : effect->popupMenuGroups())
        names << group->name;
    const int index = selectedGroup() ? int(selectedGroup()->value()) : 0;
    groupSelection->setTitle(localized(effect->groupsPopupMenuName()) + ':');
    groupSelection->setChoices(names);
    groupSelection->setSelectedIndex(index);
    parameters->showParameters(
        effect->popupMenuGroups()[index]->parameters, viewModel->mainModel());
    viewModel->validateAndNotifyEffectChildsEnabledState();
}

// Showing other sliders changes nothing in the picture, so the history doesn't list it.
void KXEffectParametersPopupMenuGroupsViewController::groupSelected(int index)
{
    const auto effect = viewModel ? viewModel->effect() : nullptr;
    if (!effect || !selectedGroup())
        return;
    const auto history = effect->historyManager();
    if (history)
        history->setDisableHistoryRegistration(true);
    selectedGroup()->setValue(index);
    if (history)
        history->setDisableHistoryRegistration(false);
}

void KXEffectParametersPopupMenuGroupsViewController::effectViewModelEffectParameterDidChange(
    KXEffectViewModel*, std::shared_ptr<KXEffectParameter> changed)
{
    if (changed == selectedGroup() && isViewLoaded())
        reloadUI();
}
