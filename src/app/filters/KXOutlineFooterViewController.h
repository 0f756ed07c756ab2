#pragma once

#include "controllers/KXContainer.h"
#include "document/KXImageProcessorViewModel.h"
#include "document/KXViewController.h"
#include "editors/KXLayerEffectsAmountViewController.h"

// The last row of the filter list: how strongly all filters of the active layer work.
class KXOutlineFooterViewController : public KXViewController, private KXImageProcessorObserver {
public:
    void setMainModel(std::shared_ptr<KXDocument> model) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

    KXContainer* amountContainer = nullptr;

protected:
    QWidget* makeView() override;

private:
    void setImageProcessorModel(std::shared_ptr<KXImageProcessorViewModel> model);
    void didChangeActiveLayer(KXImageProcessorViewModel* model) override;

    std::shared_ptr<KXImageProcessorViewModel> m_imageProcessorModel;
    std::unique_ptr<KXLayerEffectsAmountViewController> m_amountViewController;
};
