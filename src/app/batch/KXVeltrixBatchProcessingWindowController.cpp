#include "batch/KXVeltrixBatchProcessingWindowController.h"

#include "picturefiles/KXImageUtils.h"

void KXVeltrixBatchProcessingWindowController::windowDidLoad()
{
    m_input.model().unsupportedRawHandler = unsupportedRawHandler;
    m_input.completionHandler = [this] { showOptions(); };
    m_input.closeBatchHandler = [this] { closeButtonPressed(); };

    m_options.appliedPresetId = appliedPresetId;
    m_options.settingsController = settingsController;
    m_options.needsColorSpace = needsColorSpace;
    m_options.cancelCallback = [this] { presentViewController(&m_input, &m_options); };
    m_options.startCallback = [this](const KXBatchOptions& options) { start(options); };

    m_process.completionHandler = [this](bool) { closeButtonPressed(); };
    presentViewController(&m_input, nullptr);
}

void KXVeltrixBatchProcessingWindowController::showOptions()
{
    std::vector<BatchItem> items;
    for (const QList<QUrl>& urls : m_input.model().items())
        items.push_back({urls});
    const QString path = items.front().source().toLocalFile();
    m_options.setDefaultImageSize(KXImageUtils::sizeForImageWithPath(path).toSize());
    m_options.items = std::move(items);
    m_options.useBrackets = m_input.model().useBrackets;
    presentViewController(&m_options, &m_input);
}

void KXVeltrixBatchProcessingWindowController::start(const KXBatchOptions& options)
{
    const KXBatchPreviewModel& model = m_input.model();
    m_run = std::make_shared<KXLyrVeltrixBatchProcessingController>();
    m_run->items = m_options.items;
    m_run->order = {options, BatchSettings::fromDictionary(options.imageProcessingSettings),
        model.isToneMappingOn && !model.useBrackets};
    m_run->cancelProcessBlock = cancelProcessBlock;
    presentViewController(&m_process, &m_options);
    m_process.startProcessing(m_run);
}

// What runs is cancelled, and nobody waits for its end.
void KXVeltrixBatchProcessingWindowController::closeButtonPressed()
{
    m_input.cancelGeneratingThumbs();
    if (m_run) {
        m_run->completionHandler = {};
        m_run->cancelProcessing();
    }
    KXBatchProcessingWindowController::closeButtonPressed();
}

void KXVeltrixBatchProcessingWindowController::escapeKeyPressed()
{
    for (QAbstractButton* wayBack : {m_options.backButton, m_process.cancelButton})
        if (wayBack && wayBack->isVisible())
            return wayBack->click();
    closeButtonPressed();
}
