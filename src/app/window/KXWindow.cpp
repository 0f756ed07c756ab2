#include "window/KXWindow.h"

#include "document/KXDocument.h"
#include "document/KXDocumentController.h"
#include "popovers/KXSuperPopoverController.h"
#include "theme/keepOnScreen.h"
#include "window/windowFrame.h"

#include <QCloseEvent>
#include <QMenuBar>
#include <QVBoxLayout>

static constexpr QSize kMinimumSize(920, 600); // leaves room for title and panels

// Nothing on screens that are smaller. Under Wayland never, since nobody knows beforehand how much
// the desktop will give, and a program that wants more is ended.
static QSize leastSize(const QWidget& window)
{
    const QSize room = roomOnScreen(window);
    const bool isFree = !QGuiApplication::platformName().startsWith("wayland");
    return isFree && kMinimumSize == kMinimumSize.boundedTo(room) ? kMinimumSize : QSize(0, 0);
}

KXWindow::KXWindow()
    : topbarContainer(new KXContainer)
    , contentContainer(new KXContainer)
    , m_keys(this, menuBar())
{
    auto* content = new QWidget;
    auto* rows = new QVBoxLayout(content);
    rows->setContentsMargins({});
    rows->setSpacing(0);
    rows->addWidget(topbarContainer);
    rows->addWidget(contentContainer, 1);
    setCentralWidget(content);
    // A bar of the desktop would show neither keys nor what can be chosen just now.
    menuBar()->setNativeMenuBar(false);
    layout()->setSizeConstraint(QLayout::SetNoConstraint); // the panels would ask for more
    setMinimumSize(leastSize(*this));
    restoreFrame(*this);
}

// ---- the screen

void KXWindow::switchFitScreen() { setWindowState(windowState() ^ Qt::WindowMaximized); }

void KXWindow::setMainModel(const std::shared_ptr<KXDocument>& document)
{
    m_mainModel = document;
    m_keys.setMainModel(document);
    switchImageFullScreen(); // the picture before may have had the screen
}

void KXWindow::switchImageFullScreen()
{
    const bool isOn = m_mainModel && m_mainModel->appState()->isImageFullScreen();
    if (isOn == m_stateBefore.has_value())
        return;
    menuBar()->setHidden(isOn);
    topbarContainer->setHidden(isOn);
    if (isOn)
        m_stateBefore = windowState();
    setWindowState(
        isOn ? *m_stateBefore | Qt::WindowFullScreen : *std::exchange(m_stateBefore, {}));
}

void KXWindow::setImageFullScreen(bool isOn)
{
    if (m_mainModel)
        m_mainModel->appState()->setImageFullScreen(isOn);
}

// On its way from one state to another the desktop tells frames and states that don't last.
bool KXWindow::event(QEvent* event)
{
    const QEvent::Type type = event->type();
    if (type == QEvent::Move || type == QEvent::Resize || type == QEvent::WindowStateChange)
        m_rest.start(0.5, [this] {
            if (!isFullScreen() && !isMinimized())
                saveFrame(*this);
        });
    return QMainWindow::event(event);
}

void KXWindow::changeEvent(QEvent* event)
{
    QMainWindow::changeEvent(event);
    if (event->type() != QEvent::WindowStateChange)
        return;
    // The desktop may take the screen back. It also gives it in steps: first the window is only
    // maximized.
    callLater(0.2, m_guard([this] {
        if (!isFullScreen() && !isMinimized())
            setImageFullScreen(false);
    }));
    if (auto* popover = KXSuperPopoverController::popoverControllerIfAvailable(this))
        popover->closePopover();
}

void KXWindow::closeEvent(QCloseEvent* event)
{
    event->ignore();
    setImageFullScreen(false);
    KXDocumentController::sharedDocumentController()->quit();
}

// Also called for a control that gets hidden or disabled. The next one would take Return and the
// space bar although nobody has chosen it.
bool KXWindow::focusNextPrevChild(bool isNext)
{
    if (hasUsableFocus(*this))
        return QMainWindow::focusNextPrevChild(isNext);
    setFocus();
    return true;
}
