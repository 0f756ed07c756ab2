#pragma once

#include "keys/KXUnicodeService.h"

#include <QPointer>
#include <QWidget>

#include <functional>
#include <optional>

// No control of the window has the focus, or one that can be seen and used.
bool hasUsableFocus(const QWidget& window);

// Decides who gets the keys of a main window. Menus, popovers and sheets come first, then the
// focused control: a text that is being edited has the plain keys and its own shortcuts, any other
// control the keys that it accepts as ShortcutOverride, and with a focus ring Tab and the arrows.
// Next the handlers are asked; the control gets what they leave.
class KXKeyRouter : private QObject {
public:
    explicit KXKeyRouter(QWidget* window);

    // Handlers are asked in this order until one is done with the key.
    void addHandler(std::function<bool(const KXUnicodeValues&)> keyDown);

    bool isRepeating() const { return m_isRepeating; } // for handlers: the key is held down

    // Without auto-repeat. Also when the window loses the focus while a key is held.
    std::function<void(const KXUnicodeValues&)> keyUp;
    // Alt, or Ctrl in its place, whichever window is active: many desktops keep Alt with a drag for
    // themselves.
    std::function<void(bool isPressed)> optionKeyDidChange;
    bool isOptionKeyPressed() const { return m_isOptionKeyPressed; }

private:
    bool eventFilter(QObject* receiver, QEvent* event) override;
    void trackOptionKey(const QEvent* event);
    bool take(QEvent* event);
    bool takeShortcut(QKeyEvent* event);
    bool takePress(const QKeyEvent& event);
    void release(const KXUnicodeValues& key);
    void releaseAll();
    void setOptionKeyPressed(bool isPressed);

    QPointer<QWidget> m_window;
    QList<std::function<bool(const KXUnicodeValues&)>> m_handlers;
    std::optional<KXUnicodeValues> m_heldKey;
    bool m_isRepeating = false;
    bool m_isOptionKeyPressed = false;
};
