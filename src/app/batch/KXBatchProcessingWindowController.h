#pragma once

#include "controllers/KXBundleViewController.h"

#include <QUrl>

class KXAbstractOverlayWindow;

// The batch window and its three screens, one after the other: which pictures, how to write them,
// how far it is. A subclass makes them in windowDidLoad(). Held by shared pointer, it lives as long
// as its window is open.
class KXBatchProcessingWindowController
    : public std::enable_shared_from_this<KXBatchProcessingWindowController> {
public:
    KXBatchProcessingWindowController();
    virtual ~KXBatchProcessingWindowController();
    KXBatchProcessingWindowController(const KXBatchProcessingWindowController&) = delete;
    KXBatchProcessingWindowController& operator=(const KXBatchProcessingWindowController&) = delete;

    // For the screens, given before the window is made.
    std::shared_ptr<KXBundleViewController> settingsController;
    bool needsColorSpace = true;
    std::function<void()> cancelProcessBlock;
    std::function<void(const QList<QUrl>& urls)> unsupportedRawHandler;

    std::function<void()> batchProcessCloseHandler; // once, when the window has closed

    KXAbstractOverlayWindow* window(); // made on first use, then windowDidLoad()

    // One screen fills the window. Either may be null.
    void presentViewController(
        KXBundleViewController* shown, KXBundleViewController* hideViewController);
    virtual void closeButtonPressed(); // also the window's own button
    virtual void escapeKeyPressed() { closeButtonPressed(); }

protected:
    virtual void windowDidLoad() { }

private:
    class Window;
    void reportClose();

    Window* m_window = nullptr;
};
