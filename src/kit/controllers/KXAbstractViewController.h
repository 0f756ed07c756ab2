#pragma once

#include "controllers/KXBundleViewController.h"
#include "models/KXAbstractModel.h"

// A panel that shows a view model and follows its changes.
template <class ViewModel>
class KXAbstractViewController : public KXBundleViewController, public KXModelObserver {
public:
    std::shared_ptr<ViewModel> viewModel;

    // Leaves the old one and observes the new one.
    virtual void setViewModel(std::shared_ptr<ViewModel> model)
    {
        if (viewModel)
            viewModel->removeObserver(this);
        viewModel = std::move(model);
        if (viewModel)
            viewModel->addObserver(this);
        showViewModel();
    }

    void handleChangesWith(KXAbstractModel*) override { showViewModel(); }

protected:
    void viewDidLoad() override
    {
        configureUI();
        showViewModel();
    }
    virtual void configureUI() { } // once, when the view is there
    virtual void reloadUI() { } // whenever the view model is new or has changed

private:
    void showViewModel()
    {
        if (viewModel && isViewLoaded())
            reloadUI();
    }
};
