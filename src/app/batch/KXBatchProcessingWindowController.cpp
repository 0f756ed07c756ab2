#include "batch/KXBatchProcessingWindowController.h"

#include "resources/KXSLocalization.h"
#include "sheets/KXAbstractOverlayWindow.h"
#include "time/KXDelayedCall.h"

#include <QKeyEvent>
#include <QVBoxLayout>

// Keeps its controller from the first showing to its end.
class KXBatchProcessingWindowController::Window : public KXAbstractOverlayWindow {
public:
    explicit Window(KXBatchProcessingWindowController* controller)
        : m_controller(controller)
    {
        setWindowTitle(localized("Batch Processing"));
        setMinimumSize(760, 480);
        resize(940, 720);
        auto* screens = new QVBoxLayout(this);
        screens->setContentsMargins({});
    }

    ~Window() override
    {
        m_controller->m_window = nullptr;
        if (m_kept) // else the window has never been open
            m_controller->reportClose(); // comes here, too, when the window behind closes this one
    }

    void reject() override { m_controller->closeButtonPressed(); }

protected:
    void keyPressEvent(QKeyEvent* event) override
    {
        if (event->isAutoRepeat()) // else a held key would go on through the next screens
            return;
        if (event->matches(QKeySequence::Cancel))
            m_controller->escapeKeyPressed();
        else
            KXAbstractOverlayWindow::keyPressEvent(event);
    }

    void showEvent(QShowEvent* event) override
    {
        m_kept = m_controller->weak_from_this().lock();
        KXAbstractOverlayWindow::showEvent(event);
    }

private:
    KXBatchProcessingWindowController* m_controller;
    std::shared_ptr<KXBatchProcessingWindowController> m_kept;
};

KXBatchProcessingWindowController::KXBatchProcessingWindowController() = default;

KXBatchProcessingWindowController::~KXBatchProcessingWindowController() { delete m_window; }

KXAbstractOverlayWindow* KXBatchProcessingWindowController::window()
{
    if (!m_window) {
        m_window = new Window(this);
        windowDidLoad();
    }
    return m_window;
}

void KXBatchProcessingWindowController::presentViewController(
    KXBundleViewController* shown, KXBundleViewController* hideViewController)
{
    if (hideViewController)
        hideViewController->view()->hide();
    if (!shown)
        return;
    window()->layout()->addWidget(shown->view());
    shown->view()->show();

    QWidget* focused = window()->focusWidget();
    if (focused && !focused->isVisible()) // else Space would press the hidden button again
        focused->clearFocus();
}

void KXBatchProcessingWindowController::closeButtonPressed()
{
    if (m_window)
        m_window->done(QDialog::Rejected);
    reportClose();
}

void KXBatchProcessingWindowController::reportClose()
{
    if (const auto report = std::exchange(batchProcessCloseHandler, {}))
        callLater(0, report);
}
