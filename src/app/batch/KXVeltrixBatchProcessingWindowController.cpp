#include "batch/KXVeltrixBatchProcessingWindowController.h"

#include "batch/KXVeltrixBatchOptionsViewController.h"
#include "batch/KXVeltrixBatchProcessViewController.h"
#include "files/KXImageUtils.h"
#include "sheets/KXAbstractOverlayWindow.h"

void KXVeltrixBatchProcessingWindowController::windowDidLoad()
{
    batchPreviewViewController = m_input = std::make_shared<KXBatchPreviewController>();
    m_input->model().unsupportedRawHandler = unsupportedRawHandler;
    m_input->completionHandler = [this] { showOptions(); };
    m_input->closeBatchHandler = [this] { closeButtonPressed(); };

    batchOptionsViewController = m_options
        = std::make_shared<KXVeltrixBatchOptionsViewController>();
    m_options->appliedPresetId = appliedPresetId;
    m_options->settingsController = settingsController;
    m_options->needsColorSpace = needsColorSpace;
    m_options->cancelCallback = [this] { presentViewController(m_input.get(), m_options.get()); };
    m_options->startCallback = [this](const KXBatchOptions& options) { start(options); };

    batchProcessViewController = m_process
        = std::make_shared<KXVeltrixBatchProcessViewController>();
    m_process->completionHandler = [this](bool) { closeButtonPressed(); };
    presentViewController(m_input.get(), nullptr);
}

void KXVeltrixBatchProcessingWindowController::showOptions()
{
    std::vector<BatchItem> items;
    for (const QList<QUrl>& urls : m_input->model().items())
        items.push_back({urls});
    const QString path = items.front().source().toLocalFile();
    m_options->setDefaultImageSize(KXImageUtils::sizeForImageWithPath(path).toSize());
    m_options->items = std::move(items);
    m_options->useBrackets = m_input->model().useBrackets;
    presentViewController(m_options.get(), m_input.get());
}

void KXVeltrixBatchProcessingWindowController::start(const KXBatchOptions& options)
{
    const KXBatchPreviewModel& model = m_input->model();
    const auto run = std::make_shared<KXLyrVeltrixBatchProcessingController>();
    run->items = m_options->items;
    run->order = {options, BatchSettings::fromDictionary(options.imageProcessingSettings),
        model.isToneMappingOn && !model.useBrackets};
    run->cancelProcessBlock = cancelProcessBlock;
    batchProcessingController = run;
    presentViewController(m_process.get(), m_options.get());
    m_process->startProcessing(run);
}

// What runs is cancelled, and nobody waits for its end.
void KXVeltrixBatchProcessingWindowController::closeButtonPressed()
{
    m_input->cancelGeneratingThumbs();
    if (const auto run = std::static_pointer_cast<KXLyrVeltrixBatchProcessingController>(
            batchProcessingController))
        run->completionHandler = {};
    if (batchProcessingController)
        batchProcessingController->cancelProcessing();
    KXBatchProcessingWindowController::closeButtonPressed();
}
