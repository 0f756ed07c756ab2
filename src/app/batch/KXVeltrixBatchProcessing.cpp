#include "batch/KXVeltrixBatchProcessing.h"

#include "batch/KXVeltrixBatchProcessingWindowController.h"
#include "canvas/screenColors.h"
#include "sheets/KXAbstractOverlayWindow.h"

KXVeltrixBatchProcessing& KXVeltrixBatchProcessing::sharedBatchProcessing()
{
    static KXVeltrixBatchProcessing shared;
    return shared;
}

void KXVeltrixBatchProcessing::showBatchProcessingIfNeeded(
    QWidget* window, std::function<void()> completion)
{
    if (const auto shown = m_shown.lock()) {
        shown->window()->raise();
        return shown->window()->activateWindow();
    }
    const auto controller = std::make_shared<KXVeltrixBatchProcessingWindowController>();
    controller->appliedPresetId = appliedPresetId;
    controller->needsColorSpace = needsColorSpace;
    controller->settingsController = batchSettingsController;
    controller->unsupportedRawHandler = unsupportedRawHandler;
    controller->cancelProcessBlock = batchProcessCancelHandler;
    controller->batchProcessCloseHandler = batchProcessCloseHandler;
    m_shown = controller;
    if (window) // both lie on the same screen
        setScreenColorsOf(*controller->window(), screenColorsOf(*window));
    controller->window()->showInWindow(window, std::move(completion));
}
