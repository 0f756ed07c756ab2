#pragma once

#include "controllers/KXCollapsedContainer.h"
#include "controllers/KXContainer.h"
#include "document/KXViewController.h"

// The column at the right of the window: what tells of the picture, its layers, the filters of the
// active one, and the button that keeps them as a look.
class KXToolbarViewController : public KXViewController {
public:
    KXContainer* headerToolsContainer = nullptr;
    KXCollapsedContainer *histogramContainer = nullptr, *infoContainer = nullptr,
                         *layersContainer = nullptr;
    KXContainer *effectsListContainer = nullptr, *createPresetContainer = nullptr;

    void setMainModel(std::shared_ptr<KXDocument> model) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    QWidget* makeView() override;
    void viewDidLoad() override;
    void viewDidLayout() override;

private:
    QWidget* panel(const char* protocol); // null where the program has none
    void updateToolbarPanelsVisibility(bool animated);

    std::vector<std::shared_ptr<KXViewController>> m_panels;
};
