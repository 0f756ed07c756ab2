#pragma once

#include "controls/KXButton.h"
#include "document/KXViewController.h"

class QListWidget;

// The steps of the document's history, the newest first. A click jumps to a step, also to one that
// was undone.
class KXHistoryPopoverController : public KXViewController {
public:
    QListWidget* tableView = nullptr;
    KXButton* refreshButton = nullptr; // back to the first step

    std::vector<KXNotificationObserver> notificationObserversForMainModel() override;

protected:
    QWidget* makeView() override;
    void viewDidLoad() override;

private:
    void reloadTable();
    void didSelectCellWithLevel(qint64 level);
    void btnRefreshPressed();
};
