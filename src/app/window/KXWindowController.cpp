#include "window/KXWindowController.h"

#include "canvas/surface.h"
#include "document/KXInjectorService.h"
#include "resources/application.h"
#include "tables/commands.h"
#include "window/KXMainViewController.h"
#include "window/KXWindow.h"

#include <QApplication>

static KXWindowController* shared = nullptr;

KXWindowController& KXWindowController::sharedWindowController()
{
    if (!shared)
        shared = new KXWindowController;
    return *shared;
}

void KXWindowController::endSharedWindowController() { delete std::exchange(shared, nullptr); }

KXWindowController::KXWindowController()
    : m_topbarController(
        KXInjectorService::makeInstanceByProtocol<KXViewController>("KXTopbarProtocol"))
    , m_mainView(std::make_shared<KXMainViewController>())
    , m_window(std::make_unique<KXWindow>())
    , m_menu(m_window->menuBar())
{
    if (canDrawWithOpenGL())
        prepareWindowForOpenGL(m_window.get());
    m_window->topbarContainer->addContentWithFitToSize(m_topbarController->contentView());
    m_window->contentContainer->addContentWithFitToSize(m_mainView->contentView());
    synchronizeWindowTitleWithDocumentName();
}

KXWindowController::~KXWindowController()
{
    m_mainView->setMainModel(nullptr); // a tool in use ends before the canvas
}

QWidget* KXWindowController::window() const { return m_window.get(); }

QWidget* KXWindowController::contentView() const { return m_mainView->contentView(); }

KXMenu& KXWindowController::addMenu(const char* title)
{
    return m_menu.addMenu(m_window->menuBar(), title);
}

// A picture may come from outside while a menu of the one before is open.
static void closeMenus()
{
    while (QWidget* menu = QApplication::activePopupWidget()) {
        if (!menu->close())
            return;
    }
}

void KXWindowController::setDocument(const std::shared_ptr<KXDocument>& document)
{
    closeMenus();
    m_document = document;
    m_documentNews.clear();
    m_documentNews.add(KXDocumentNotification::displayNameDidChange, document,
        [this] { synchronizeWindowTitleWithDocumentName(); });
    document->appState()->currentWindow = m_window.get();
    m_window->setMainModel(document);
    m_topbarController->setMainModel(document);
    m_mainView->setMainModel(document);
    synchronizeWindowTitleWithDocumentName();
    m_window->show();
}

void KXWindowController::synchronizeWindowTitleWithDocumentName()
{
    const QString name = m_document ? m_document->displayName() : QString();
    m_window->setWindowTitle((name.isEmpty() ? applicationName() : name) + "[*]");
    m_topbarController->reload();
}

void KXWindowController::bringToFront()
{
    m_window->setWindowState(m_window->windowState() & ~Qt::WindowMinimized);
    m_window->show();
    m_window->raise();
    m_window->activateWindow();
}

static void orderFront(KXDocument&, const QVariant&)
{
    KXWindowController::sharedWindowController().bringToFront();
}

static const bool registered = registerCommands({
    {COMMAND(KXUIIdWindowOrderFront), .reaction = orderFront},
});
