#include "window/KXWindowController.h"

#include "canvas/surface.h"
#include "document/KXDocumentController.h"
#include "document/KXInjectorService.h"
#include "document/KXViewController.h"
#include "resources/application.h"
#include "window/FileMenu.h"
#include "window/ViewMenu.h"

#include <QCloseEvent>
#include <QMainWindow>
#include <QMenuBar>
#include <QScreen>

static KXWindowController* shared = nullptr;

KXWindowController& KXWindowController::sharedWindowController()
{
    if (!shared)
        shared = new KXWindowController;
    return *shared;
}

void KXWindowController::endSharedWindowController() { delete std::exchange(shared, nullptr); }

namespace {

// Closing it ends the program, which has questions first.
class MainWindow : public QMainWindow {
protected:
    void closeEvent(QCloseEvent* event) override
    {
        event->ignore();
        KXDocumentController::sharedDocumentController()->quit();
    }
};

} // namespace

KXWindowController::KXWindowController()
    : m_mainView(KXInjectorService::makeInstanceByProtocol<KXViewController>("KXMainProtocol"))
{
    auto window = std::make_unique<MainWindow>();
    window->menuBar()->addMenu(new FileMenu(window.get()));
    window->menuBar()->addMenu(new ViewMenu(window.get()));
    if (canDrawWithOpenGL())
        prepareWindowForOpenGL(window.get());
    window->setCentralWidget(m_mainView->contentView());
    window->setMinimumSize(800, 560);
    window->resize(QSize(1280, 800).boundedTo(window->screen()->availableSize() * 0.9));
    m_window = std::move(window);
    synchronizeWindowTitleWithDocumentName();
}

KXWindowController::~KXWindowController() = default;

QWidget* KXWindowController::contentView() const { return m_mainView->contentView(); }

void KXWindowController::setDocument(const std::shared_ptr<KXDocument>& document)
{
    m_document = document;
    m_mainView->setMainModel(document);
    synchronizeWindowTitleWithDocumentName();
    m_window->show();
}

void KXWindowController::synchronizeWindowTitleWithDocumentName()
{
    const QString name = m_document ? m_document->displayName() : QString();
    m_window->setWindowTitle((name.isEmpty() ? applicationName() : name) + "[*]");
}

void KXWindowController::bringToFront()
{
    m_window->setWindowState(m_window->windowState() & ~Qt::WindowMinimized);
    m_window->show();
    m_window->raise();
    m_window->activateWindow();
}
