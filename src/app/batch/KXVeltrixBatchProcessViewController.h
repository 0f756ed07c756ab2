#pragma once

#include "batch/KXBatchCompletionController.h"
#include "batch/KXBatchProcessViewController.h"
#include "batch/KXLyrVeltrixBatchProcessingController.h"

// Follows a run from its start to what came of it.
class KXVeltrixBatchProcessViewController : public KXBatchProcessViewController {
public:
    // Once: a window has one run.
    void startProcessing(std::shared_ptr<KXLyrVeltrixBatchProcessingController> run);

protected:
    QWidget* makeView() override;
    void viewDidLoad() override;

private:
    void itemDidStart(const BatchItem& item);
    void itemDidEnd(const BatchItem& item, const Result<>& done);
    void askWhetherToContinue(const BatchResult::Failed& failed);
    void runDidEnd(const std::vector<BatchItem>& unprocessed);
    void showResult();
    void showPicture(const BatchItem& item, const KXImage::Ref& picture);

    std::shared_ptr<KXLyrVeltrixBatchProcessingController> m_run;
    BatchResult m_result;
    bool m_hasAsked = false, m_isAsking = false; // about the first failure
    bool m_hasEnded = false;
    KXBatchCompletionController m_completion;
};
