#include "window/KXWindow.h"

#include "commands/KXKeyEventService.h"
#include "commands/KXUIReaction.h"
#include "commands/KXUserInterfaceService.h"
#include "commands/localKeys.h"
#include "document/KXDocumentController.h"
#include "keys/menuKeys.h"
#include "notifications/names.h"
#include "popovers/KXSuperPopoverController.h"
#include "window/windowFrame.h"

#include <QCloseEvent>
#include <QMenuBar>
#include <QVBoxLayout>

static constexpr QSize kMinimumSize(920, 600); // leaves room for title and panels on small screens

KXWindow::KXWindow()
    : topbarContainer(new KXContainer)
    , contentContainer(new KXContainer)
    , m_keys(this)
{
    auto* content = new QWidget;
    auto* rows = new QVBoxLayout(content);
    rows->setContentsMargins({});
    rows->setSpacing(0);
    rows->addWidget(topbarContainer);
    rows->addWidget(contentContainer, 1);
    setCentralWidget(content);
    setMinimumSize(kMinimumSize);
    restoreFrame(*this);

    m_keys.addHandler([this](const KXUnicodeValues& key) { return keyDown(key); });
    m_keys.keyUp = [this](const KXUnicodeValues&) { keyUp(); };
    m_keys.optionKeyDidChange = [](bool isPressed) {
        postNotificationName(
            KXOptionKeyDidChangeStateNotification, {}, {{KXOptionKeyDidChangeStateKey, isPressed}});
    };
}

KXWindow::~KXWindow() { saveFrame(*this); }

// ---- the screen

void KXWindow::switchFitScreen() { setWindowState(windowState() ^ Qt::WindowMaximized); }

void KXWindow::switchImageFullScreen()
{
    const bool isOn = m_mainModel && m_mainModel->appState()->isImageFullScreen();
    menuBar()->setHidden(isOn);
    topbarContainer->setHidden(isOn);
    if (isOn)
        m_stateBefore = windowState();
    setWindowState(isOn ? m_stateBefore | Qt::WindowFullScreen : m_stateBefore);
}

void KXWindow::setImageFullScreen(bool isOn)
{
    if (m_mainModel)
        m_mainModel->appState()->setImageFullScreen(isOn);
}

void KXWindow::changeEvent(QEvent* event)
{
    QMainWindow::changeEvent(event);
    if (event->type() != QEvent::WindowStateChange)
        return;
    if (!isFullScreen() && !isMinimized()) // the desktop may take the screen back
        setImageFullScreen(false);
    if (auto* popover = KXSuperPopoverController::popoverControllerIfAvailable(this))
        popover->closePopover();
}

void KXWindow::closeEvent(QCloseEvent* event)
{
    event->ignore();
    setImageFullScreen(false);
    KXDocumentController::sharedDocumentController()->quit();
}

// ---- keys

// Signs may lie above others on a keyboard: then Shift belongs to the sign and not to the command.
static bool hasShiftForSign(const KXUnicodeValues& key)
{
    return key.mask & 0x20000 && key.character > ' ' && key.character < firstFunctionKey
        && !QChar(key.character).isLetter() && key.character != 127;
}

bool KXWindow::keyDown(const KXUnicodeValues& key)
{
    const KXUnicodeValues command = commandKey(key);
    if (m_keys.isRepeating() && !KXKeyEventService::repeats(command))
        return m_isKeyTaken;
    if (m_mainModel && m_mainModel->appState()->isImageFullScreen()
        && !KXKeyEventService::imageFullScreenAllowedUnicodeValues(command)) {
        setImageFullScreen(false);
        return m_isKeyTaken = true;
    }
    m_isKeyTaken = perform(key)
        || (hasShiftForSign(key) && perform({key.character, key.mask & ~quint64(0x20000)}));
    return m_isKeyTaken;
}

bool KXWindow::perform(const KXUnicodeValues& key)
{
    const KXUnicodeValues command = commandKey(key);
    if (!KXKeyEventService::executeWithMainModel(m_mainModel.lock(), command))
        return performKeyEquivalent(menuBar(), key);
    const auto mark = KXUserInterfaceService::sharedInstance().markForUnicodeValues(command);
    m_isComparing = mark == KXUIIdQuickCompareKeyDown;
    return true;
}

// Any key ends it: with another modifier the release of this one may have another name.
void KXWindow::keyUp()
{
    const auto document = m_mainModel.lock();
    if (std::exchange(m_isComparing, false) && document)
        document->reaction()->reactionMark(KXUIIdQuickCompareKeyUp);
}
