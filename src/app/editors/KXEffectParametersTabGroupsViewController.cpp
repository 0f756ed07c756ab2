#include "editors/KXEffectParametersTabGroupsViewController.h"

#include "commands/notifications.h"
#include "resources/KXSLocalization.h"
#include "theme/theme.h"

QWidget* KXEffectParametersTabGroupsViewController::makeView()
{
    auto* view = new QWidget;
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins({});
    rows->setSpacing(0);
    addOutlet(rows, segmentedControl, "segmentedControl");
    rows->addSpacing(theme().spacing);
    addOutlet(rows, parameters, "parameters");

    segmentedControl->action = [this] { showSelectedGroup(); };
    return view;
}

void KXEffectParametersTabGroupsViewController::setViewModel(
    std::shared_ptr<KXEffectViewModel> model)
{
    m_effectObservers.clear();
    if (model)
        m_effectObservers.add(kKXChangeEffectTabGroup, model->effect(),
            [this](const QString& tab) { changeTabGroup(tab); });
    else if (parameters)
        parameters->leaveParameters();
    KXAbstractViewController::setViewModel(std::move(model));
}

void KXEffectParametersTabGroupsViewController::reloadUI()
{
    const auto effect = viewModel->effect();
    if (!effect)
        return;
    QStringList titles;
    int standard = 0;
    for (const auto& group : effect->tabGroups()) {
        if (group->selectedByDefault)
            standard = int(titles.size());
        titles << localized(group->name);
    }
    if (titles
        != std::exchange(m_titles, titles)) { // the same effect of another layer keeps its tab
        segmentedControl->setTitles(titles);
        segmentedControl->setSelectedSegment(standard);
    }
    showSelectedGroup();
}

void KXEffectParametersTabGroupsViewController::showSelectedGroup()
{
    const auto effect = viewModel ? viewModel->effect() : nullptr;
    if (!effect)
        return;
    const auto& group = effect->tabGroups()[segmentedControl->selectedSegment()];
    parameters->showParameters(group->parameters, viewModel->mainModel());
    viewModel->validateAndNotifyEffectChildsEnabledState();
}

void KXEffectParametersTabGroupsViewController::changeTabGroup(const QString& tabName)
{
    view();
    const auto& groups = viewModel->effect()->tabGroups();
    const auto found = std::ranges::find(groups, tabName, &KXEffectParametersGroup::name);
    segmentedControl->setSelectedSegment(found == groups.end() ? 0 : int(found - groups.begin()));
    showSelectedGroup();
}
