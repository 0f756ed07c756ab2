#include "keys/KXKeyRouter.h"

#include "sheets/KXSheet.h"
#include "theme/painting.h"

#include <QApplication>
#include <QWindow>

bool hasUsableFocus(const QWidget& window)
{
    const QWidget* focused = window.focusWidget();
    return !focused || (focused->isVisible() && focused->isEnabled());
}

KXKeyRouter::KXKeyRouter(QWidget* window)
    : m_window(window)
{
    qApp->installEventFilter(this);
}

void KXKeyRouter::addHandler(std::function<bool(const KXUnicodeValues&)> keyDown)
{
    m_handlers << std::move(keyDown);
}

static bool isOverlaid(QWidget* window)
{
    return QApplication::activePopupWidget() || KXSheet::attachedSheet(window);
}

// Only events of windows count: those of views come again for every view around them.
bool KXKeyRouter::eventFilter(QObject* receiver, QEvent* event)
{
    if (!receiver->isWindowType() || !m_window)
        return false;

    trackOptionKey(event);
    return receiver == m_window->windowHandle() && take(event);
}

static constexpr auto optionKeys = Qt::AltModifier | Qt::ControlModifier;

void KXKeyRouter::trackOptionKey(const QEvent* event)
{
    if (event->type() != QEvent::KeyPress && event->type() != QEvent::KeyRelease)
        return;
    const auto* key = static_cast<const QKeyEvent*>(event);
    if ((key->key() == Qt::Key_Alt || key->key() == Qt::Key_Control) && !key->isAutoRepeat())
        setOptionKeyPressed(key->modifiers() & optionKeys);
}

bool KXKeyRouter::take(QEvent* event)
{
    const auto key = [event] { return static_cast<QKeyEvent*>(event); };
    switch (event->type()) {
    case QEvent::ShortcutOverride:
        return takeShortcut(key());
    case QEvent::KeyPress:
        return takePress(*key());
    case QEvent::KeyRelease:
        if (!key()->isAutoRepeat())
            release(unicodeValuesForEvent(key()));
        return false;
    case QEvent::MouseMove: // some window managers keep the keys to themselves
        if (static_cast<QMouseEvent*>(event)->buttons())
            setOptionKeyPressed(QGuiApplication::queryKeyboardModifiers() & optionKeys);
        return false;
    case QEvent::FocusIn: // else Qt would give the focus to the first view that takes it
        if (!m_window->focusWidget() || !hasUsableFocus(*m_window))
            m_window->setFocus();
        return false;
    case QEvent::FocusOut: // other windows get the releases from now on
        if (static_cast<QFocusEvent*>(event)->reason() != Qt::PopupFocusReason)
            releaseAll();
        return false;
    default:
        return false;
    }
}

// Keeps keys from Qt's shortcuts, but for Alt with a letter, which opens a menu of the menu bar.
bool KXKeyRouter::takeShortcut(QKeyEvent* event)
{
    if (isOverlaid(m_window) || event->modifiers() == Qt::AltModifier)
        return false;
    event->accept();
    return true;
}

// A ring shows that the keyboard has led here. So it can lead on.
static bool leadsOn(const QKeyEvent& press, const QWidget* focused)
{
    const QList<int> keys{Qt::Key_Tab, Qt::Key_Up, Qt::Key_Down, Qt::Key_Left, Qt::Key_Right};
    return keys.contains(press.key())
        && !(press.modifiers() & (Qt::ControlModifier | Qt::ShiftModifier))
        && focused->focusPolicy() & Qt::TabFocus && showsFocus(focused);
}

// Text that is being edited has all plain keys. Otherwise the control tells which ones it needs.
static bool isForFocusedControl(const QKeyEvent& press)
{
    QWidget* focused = QApplication::focusWidget();
    if (!focused)
        return false;
    if (focused->testAttribute(Qt::WA_InputMethodEnabled)
        && !(press.modifiers() & Qt::ControlModifier))
        return true;
    if (leadsOn(press, focused))
        return true;

    QKeyEvent question(QEvent::ShortcutOverride, press.key(), press.modifiers(), press.text());
    question.ignore();
    QCoreApplication::sendEvent(focused, &question);
    return question.isAccepted();
}

bool KXKeyRouter::takePress(const QKeyEvent& event)
{
    const KXUnicodeValues key = unicodeValuesForEvent(&event);
    if (!key.character || isOverlaid(m_window) || isForFocusedControl(event))
        return false;

    m_heldKey = key;
    m_isRepeating = event.isAutoRepeat();
    const auto handlers = m_handlers; // a copy: one of them may end the window
    return std::ranges::any_of(handlers, [&](const auto& keyDown) { return keyDown(key); });
}

void KXKeyRouter::release(const KXUnicodeValues& key)
{
    if (!key.character)
        return;
    m_heldKey.reset();
    if (const auto report = keyUp)
        report(key);
}

void KXKeyRouter::releaseAll()
{
    const QPointer<QObject> self = this;
    setOptionKeyPressed(false);
    if (self && m_heldKey)
        release(*m_heldKey);
}

void KXKeyRouter::setOptionKeyPressed(bool isPressed)
{
    if (std::exchange(m_isOptionKeyPressed, isPressed) == isPressed)
        return;
    if (const auto report = optionKeyDidChange)
        report(isPressed);
}
