#pragma once

#include "batch/KXBatchPreviewController.h"
#include "batch/KXBatchProcessingWindowController.h"

class KXVeltrixBatchOptionsViewController;
class KXVeltrixBatchProcessViewController;

// The batch window of the editor: pictures, options, run and result.
class KXVeltrixBatchProcessingWindowController : public KXBatchProcessingWindowController {
public:
    QString appliedPresetId; // the look that is proposed

    void closeButtonPressed() override;

protected:
    void windowDidLoad() override;

private:
    void showOptions();
    void start(const KXBatchOptions& options);

    std::shared_ptr<KXBatchPreviewController> m_input;
    std::shared_ptr<KXVeltrixBatchOptionsViewController> m_options;
    std::shared_ptr<KXVeltrixBatchProcessViewController> m_process;
};
