#pragma once

#include "controllers/KXContainer.h"
#include "document/KXViewController.h"

// The strip over the top of the canvas with the options of the tool in use. A fitted picture leaves
// room for it, so that nothing moves when it comes.
class KXOptionSegmentViewController : public KXViewController {
public:
    std::shared_ptr<KXViewController> currentContainer; // the tool's options; null: no strip

    void setMainModel(std::shared_ptr<KXDocument> model) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    QWidget* makeView() override;

private:
    void show();
    void hide();

    KXContainer* m_options = nullptr;
};
