#pragma once

#include "controllers/KXCollapsedContainer.h"
#include "filters/KXAdjustListHeaderController.h"
#include "filters/KXAdjustViewController.h"
#include "filters/KXFilterMenuController.h"

// A row of the filter list: the head of a filter, and below it the sliders while it is open. They
// are made when the filter is first opened.
class KXFilterViewController : public KXAbstractViewController<KXFilterViewModel>,
                               public KXFilterViewModelObservingProtocol {
public:
    KXFilterViewController();

    KXFilterModel& filter() const { return *viewModel->model; }
    KXAdjustListHeaderController& headerController() { return m_headerController; }
    KXAdjustViewController& toolController() { return m_toolController; }
    KXFilterMenuController menuController;

    KXCollapsedContainer* toolContainer = nullptr;

protected:
    QWidget* makeView() override;
    void reloadUI() override { validateExpansion(false); }

private:
    explicit KXFilterViewController(std::shared_ptr<KXFilterViewModel> model);

    void filterViewModelDidChangeExpandedStatus(KXFilterViewModel*) override;
    void validateExpansion(bool animated);

    KXAdjustListHeaderController m_headerController;
    KXAdjustViewController m_toolController;
};
