#pragma once

#include "batch/BatchItem.h"
#include "controllers/KXBundleViewController.h"

#include <QListWidget>
#include <QPushButton>

#include <vector>

// How a run ended.
struct BatchResult {
    struct Failed {
        BatchItem item;
        QString reason; // empty: it had no turn
    };
    std::vector<BatchItem> made;
    std::vector<Failed> failed;
    bool isFinished = false; // else it was cancelled or stopped

    QString folder() const; // of all new files; empty when they lie in several, or there are none
};

// The last screen of a batch: what was made and what wasn't.
class KXBatchCompletionController : public KXBundleViewController {
public:
    void showResult(const BatchResult& result);
    std::function<void()> onOkButton;

    QLabel* completionImage = nullptr;
    QLabel* completionTextfield = nullptr;
    QLabel* countLabel = nullptr;
    QListWidget* failedPathsTableView = nullptr;
    QPushButton* showInFinderButton = nullptr;
    QPushButton* backButton = nullptr;

protected:
    QWidget* makeView() override;

private:
    void showFailures(const BatchResult& result);

    QString m_folder;
};
