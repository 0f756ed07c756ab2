#pragma once

#include "batch/KXBatchPreviewController.h"
#include "batch/KXBatchProcessingWindowController.h"
#include "batch/KXVeltrixBatchOptionsViewController.h"
#include "batch/KXVeltrixBatchProcessViewController.h"

// The batch window of the editor: pictures, options, run and result.
class KXVeltrixBatchProcessingWindowController : public KXBatchProcessingWindowController {
public:
    QString appliedPresetId; // the look that is proposed

    void closeButtonPressed() override;
    void escapeKeyPressed() override; // one step back; a run ends with the list of what is missing

protected:
    void windowDidLoad() override;

private:
    void showOptions();
    void start(const KXBatchOptions& options);

    KXBatchPreviewController m_input;
    KXVeltrixBatchOptionsViewController m_options;
    KXVeltrixBatchProcessViewController m_process;
    std::shared_ptr<KXLyrVeltrixBatchProcessingController> m_run; // null before the start
};
