#pragma once

#include "controllers/KXAbstractViewController.h"
#include "editors/KXEffectViewModel.h"
#include "editors/ParameterColumn.h"
#include "editors/ParameterTabs.h"

// The parameters of an effect that has them in tabs.
class KXEffectParametersTabGroupsViewController
    : public KXAbstractViewController<KXEffectViewModel> {
public:
    void setViewModel(std::shared_ptr<KXEffectViewModel> model) override;

    ParameterTabs* segmentedControl = nullptr;
    ParameterColumn* parameters = nullptr; // of the selected tab

protected:
    QWidget* makeView() override;
    void reloadUI() override;

private:
    void showSelectedGroup();
    void changeTabGroup(const QString& tabName);

    KXObservers m_effectObservers;
    QStringList m_titles;
};
