/*
 * Shows a dialog over another window and deletes it after it has finished. The completion hangs on
 * the deletion, not on the closing, so it also runs when the parent deletes the dialog.
 */
#include "sheets/KXAbstractOverlayWindow.h"

#include "time/KXDelayedCall.h"

#include <QPointer>

void KXAbstractOverlayWindow::showInWindow(QWidget* window, std::function<void()> completion)
{
    // The flags are passed along because setParent() without them would turn the dialog into a
    // plain child view.
    setParent(window ? window->window() : nullptr, windowFlags());
    connect(this, &QDialog::finished,
        [overlay = QPointer(this)] { callLater(0, [=] { delete overlay; }); });
    if (completion) // also when the window behind takes this one along
        connect(this, &QObject::destroyed,
            [completion = std::move(completion)] { callLater(0, completion); });
    show();
    raise();
    activateWindow();
}

QVBoxLayout* KXAbstractOverlayWindow::addRows()
{
    auto* rows = new QVBoxLayout(this);
    rows->setContentsMargins(24, 20, 24, 20);
    rows->setSpacing(20);
    rows->setSizeConstraint(QLayout::SetFixedSize);
    return rows;
}

void KXAbstractOverlayWindow::closeEvent(QCloseEvent* event)
{
    if (isVisible())
        QDialog::closeEvent(event);
    else // QDialog doesn't call reject() while hidden
        reject();
}
