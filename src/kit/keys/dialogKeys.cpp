#include "keys/dialogKeys.h"

#include <QGuiApplication>
#include <QWindow>

static const QWindow* firstOwner(const QWindow* window)
{
    while (const QWindow* owner = window->parent(QWindow::IncludeTransients))
        window = owner;
    return window;
}

// The latest dialog blocks all windows of its family but those that it opened itself.
static bool isBlocked(const QWindow* window, const QWindow* dialog)
{
    return window != dialog && !dialog->isAncestorOf(window)
        && firstOwner(window) == firstOwner(dialog);
}

void returnKeysToDialogs()
{
    const auto returnKeys = [](const QWindow* focused) { // null when another program has them
        QWindow* dialog = QGuiApplication::modalWindow();
        if (focused && dialog && isBlocked(focused, dialog))
            dialog->requestActivate();
    };
    QObject::connect(qGuiApp, &QGuiApplication::focusWindowChanged, qGuiApp, returnKeys);
}
