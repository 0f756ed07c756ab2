#pragma once

#include "batch/KXBatchCompletionController.h"
#include "batch/KXBatchProcessViewController.h"
#include "batch/KXLyrVeltrixBatchProcessingController.h"

// Follows a run from its start to what came of it.
class KXVeltrixBatchProcessViewController : public KXBatchProcessViewController {
public:
    void startProcessing(std::shared_ptr<KXLyrVeltrixBatchProcessingController> run);

    KXBatchCompletionController& completionController() { return m_completion; }

protected:
    QWidget* makeView() override;
    void viewDidLoad() override;

private:
    void itemDidStart(const BatchItem& item);
    void itemDidEnd(const BatchItem& item, const Result<>& done);
    void askWhetherToContinue(const QString& reason);
    void runDidEnd(const std::vector<BatchItem>& unprocessed);
    void showPicture(const BatchItem& item, const KXImage::Ref& picture);

    std::shared_ptr<KXLyrVeltrixBatchProcessingController> m_run;
    BatchResult m_result;
    bool m_hasAsked = false;
    KXBatchCompletionController m_completion;
};
