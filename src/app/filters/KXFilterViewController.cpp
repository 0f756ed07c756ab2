#include "filters/KXFilterViewController.h"

#include "lists/ListContent.h"
#include "views/KXTrackingView.h"

KXFilterViewController::KXFilterViewController()
    : KXFilterViewController(std::make_shared<KXFilterViewModel>())
{
}

KXFilterViewController::KXFilterViewController(std::shared_ptr<KXFilterViewModel> model)
    : menuController(model)
    , m_toolController(model->model)
{
    m_headerController.setViewModel(model);
    setViewModel(std::move(model));
}

QWidget* KXFilterViewController::makeView()
{
    auto* view = new KXTrackingView;
    view->updateCallback = [this](bool isEntered) { viewModel->setMouseOver(isEntered); };
    view->menuCallback = [this](const QMouseEvent* event) {
        if (!m_headerController.showMaskMenu(event))
            menuController.showMenuOn(m_headerController.view(), event);
    };
    auto* rows = new QVBoxLayout(view);
    rows->setContentsMargins({});
    rows->setSpacing(0);
    rows->addWidget(m_headerController.view());
    addOutlet(rows, toolContainer, "toolContainer");
    return view;
}

void KXFilterViewController::filterViewModelDidChangeExpandedStatus(KXFilterViewModel*)
{
    m_headerController.handleChangesWith(nullptr);
    validateExpansion(true);
}

void KXFilterViewController::validateExpansion(bool animated)
{
    if (!isViewLoaded())
        return;
    const bool isOpen = viewModel->isExpanded() && filter().layer();
    if (isOpen) {
        m_toolController.reload();
        if (!toolContainer->layout()) {
            toolContainer->addContentView(m_toolController.view());
            placeInTabOrder(toolContainer, m_toolController.view());
        }
    }
    toolContainer->setVisible(isOpen, animated);
}
