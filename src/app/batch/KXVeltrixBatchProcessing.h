#pragma once

#include <QUrl>
#include <QWidget>

#include <functional>
#include <memory>

class KXBundleViewController;
class KXVeltrixBatchProcessingWindowController;

// The way into a batch. There is one window for it at a time, over that of the editor.
class KXVeltrixBatchProcessing {
public:
    static KXVeltrixBatchProcessing& sharedBatchProcessing();

    // For the next window.
    QString appliedPresetId; // the look that is proposed
    bool needsColorSpace = true;
    std::shared_ptr<KXBundleViewController> batchSettingsController; // more options
    std::function<void(const QList<QUrl>& urls)> unsupportedRawHandler; // else they are welcome
    std::function<void()> batchProcessCancelHandler, batchProcessCloseHandler;

    // The completion comes when the window has gone. One that is open already comes to the front,
    // and the completion is dropped.
    void showBatchProcessingIfNeeded(QWidget* window, std::function<void()> completion = {});

private:
    std::weak_ptr<KXVeltrixBatchProcessingWindowController> m_shown;
};
