#pragma once

#include "document/KXViewController.h"
#include "tools/touchControls.h"

class QHBoxLayout;

// The touch strip of the window: large controls for the tool in use.
class KXTouchBarController : public KXViewController {
public:
    void setMainModel(std::shared_ptr<KXDocument> model) override;
    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    QWidget* makeView() override;
    void viewWillAppear() override { showItems(); }

private:
    void showItems();
    void update();

    QHBoxLayout* m_row = nullptr;
    std::vector<TouchControl> m_controls;
    KXObservers m_toolNews;
};
