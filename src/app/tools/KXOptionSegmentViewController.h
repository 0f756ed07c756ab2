#pragma once

#include "controllers/KXContainer.h"
#include "document/KXViewController.h"

// The strip over the top of the canvas with the options of the tool in use.
class KXOptionSegmentViewController : public KXViewController {
public:
    static constexpr int height = 40;

    std::shared_ptr<KXViewController> currentContainer; // the tool's options; null: no strip
    std::function<void()> didChange; // to the options of the next tool, or to none

    void setMainModel(std::shared_ptr<KXDocument> model) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    QWidget* makeView() override;

private:
    void show();
    void showOptions(const std::shared_ptr<KXViewController>& options);
    void hide();

    KXContainer* m_options = nullptr;
};
