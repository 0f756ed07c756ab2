#include "window/ViewMenu.h"

#include "commands/KXUIReaction.h"
#include "commands/commands.h"
#include "document/KXDocumentController.h"
#include "menus/keyText.h"
#include "resources/KXSLocalization.h"

#include <QApplication>
#include <QShortcut>

static std::shared_ptr<KXDocument> document()
{
    const KXDocumentController* controller = KXDocumentController::sharedDocumentController();
    return controller ? controller->currentMainModel() : nullptr;
}

static void react(KXUIMark mark)
{
    if (const auto current = document())
        current->reaction()->reactionMark(mark);
}

static QList<QKeySequence> keysOf(KXUIMark mark)
{
    QList<QKeySequence> keys;
    for (const KXUnicodeValues& key : std::ranges::find(commands(), mark, &Command::mark)->keys)
        keys << QKeySequence(textOfKey(key));
    return keys;
}

ViewMenu::ViewMenu(QWidget* window)
    : QMenu('&' + localized("View"), window)
{
    addCommand(localized("Zoom In"), KXUIIdZoomIn);
    addCommand(localized("Zoom Out"), KXUIIdZoomOut);
    addCommand(localized("Actual Size"), KXUIIdZoomOriginalSize);
    addCommand(localized("Fit to Screen"), KXUIIdZoomFit);
    addSeparator();
    QAction* compare = addCommand(localized("Compare"), KXUIIdToggleCompare);
    QAction* quickCompare = addCommand(localized("Quick Compare") + "\t\\", KXUIIdQuickCompare);
    compare->setAutoRepeat(false);
    compare->setCheckable(true);
    quickCompare->setCheckable(true);
    m_validations.push_back([=] {
        const auto current = document();
        compare->setChecked(current && current->appState()->isCompareEnabled());
        quickCompare->setChecked(current && current->appState()->isQuickCompareEnabled());
    });
    addHeldKey(window);
    addSeparator();
    addClippedPixels();

    connect(this, &QMenu::aboutToShow, this, [this] { validate(); });
    // Also while it is closed, because the keys of a disabled item do nothing.
    for (const char* name : {kKXTransitStartNotification, kKXTransitEndNotification,
             kKXTopbarCompareNotification, kKXTopbarQuickCompareNotification,
             kKXClippedPixelsModeDidChangeNotification, KXZoomChangeNotification})
        m_observers.add(name, {}, [this] { validate(); });
    validate();
}

void ViewMenu::validate()
{
    for (const auto& update : m_validations)
        update();
}

QAction* ViewMenu::addCommand(const QString& title, KXUIMark mark)
{
    QAction* action = addAction(title, this, [=, this] {
        react(mark);
        validate(); // the click has turned a check mark over, whatever became of it
    });
    action->setShortcuts(keysOf(mark));
    m_validations.push_back([=] {
        const auto current = document();
        action->setEnabled(current && current->reaction()->isEnabled(mark));
    });
    return action;
}

void ViewMenu::addClippedPixels()
{
    const struct {
        QString title;
        bool (KXAppStateService::*isShown)() const;
        void (KXAppStateService::*setShown)(bool);
    } marks[] = {
        {localized("Show Clipped Shadows"), &KXAppStateService::isColdPixelsShown,
            &KXAppStateService::setColdPixelsShown},
        {localized("Show Clipped Highlights"), &KXAppStateService::isHotPixelsShown,
            &KXAppStateService::setHotPixelsShown},
    };
    for (const auto& [title, isShown, setShown] : marks) {
        QAction* action = addAction(title);
        action->setCheckable(true);
        connect(action, &QAction::triggered, this, [set = setShown](bool isChecked) {
            if (const auto current = document())
                (current->appState().get()->*set)(isChecked);
        });
        m_validations.push_back([action, get = isShown] {
            const auto current = document();
            action->setEnabled(current && current->appState()->isClippedPixelsModeAvailable());
            action->setChecked(current && (current->appState().get()->*get)());
        });
    }
}

// The menu turns quick compare on and off; its key compares for as long as it is held.
void ViewMenu::addHeldKey(QWidget* window)
{
    auto* key = new QShortcut(keysOf(KXUIIdQuickCompareKeyDown).first(), window);
    key->setAutoRepeat(false);
    connect(key, &QShortcut::activated, this, [this] {
        react(KXUIIdQuickCompareKeyDown);
        qApp->installEventFilter(this);
    });
}

// Any key counts: with another layout or modifier the release may have another name. What is
// released after the focus has gone is told to others.
bool ViewMenu::eventFilter(QObject* receiver, QEvent* event)
{
    const bool isRelease
        = event->type() == QEvent::KeyRelease && !static_cast<QKeyEvent*>(event)->isAutoRepeat();
    if (isRelease || event->type() == QEvent::WindowDeactivate) {
        qApp->removeEventFilter(this);
        react(KXUIIdQuickCompareKeyUp);
    }
    return QMenu::eventFilter(receiver, event);
}
