#include "dialogs/KXWidgetDialogs.h"

#include "dialogs/AlertBox.h"
#include "dialogs/FileDialog.h"
#include "resources/KXSLocalization.h"
#include "time/KXDelayedCall.h"

#include <QApplication>
#include <QColorDialog>
#include <QPointer>
#include <QWindow>

// A question without a window belongs to the one that is being used.
static QWidget* windowFor(QWidget* view)
{
    return view ? view->window() : QApplication::activeWindow();
}

static void closeWithWindow(QDialog* dialog)
{
    const QWidget* window = dialog->parentWidget();
    if (!window || !window->windowHandle())
        return;
    QObject::connect(window->windowHandle(), &QWindow::visibleChanged, dialog, [=](bool visible) {
        if (!visible)
            dialog->reject();
    });
}

// The completion follows the end of the dialog, however that comes about.
static void show(QDialog* dialog, std::function<void()> completion)
{
    QObject::connect(dialog, &QDialog::finished,
        [dialog = QPointer(dialog)] { callLater(0, [=] { delete dialog; }); });
    QObject::connect(dialog, &QObject::destroyed,
        [completion = std::move(completion)] { callLater(0, completion); });
    closeWithWindow(dialog);
    dialog->open();
}

KXWidgetDialogs::KXWidgetDialogs(ThumbnailReader reader)
    : m_thumbnailReader(std::move(reader))
{
}

void KXWidgetDialogs::alert(
    const KXAlert& alert, QWidget* window, std::function<void(KXAlertAnswer)> completion)
{
    const auto answer = std::make_shared<KXAlertAnswer>();
    show(new AlertBox(alert, answer, windowFor(window)),
        [answer, completion = std::move(completion)] { completion(*answer); });
}

void KXWidgetDialogs::filePanel(
    std::shared_ptr<KXFilePanel> panel, QWidget* window, std::function<void(bool)> completion)
{
    show(new FileDialog(panel, m_thumbnailReader, windowFor(window)),
        [panel, completion = std::move(completion)] { completion(!panel->URLs.isEmpty()); });
}

static QColorDialog* makeColorPanel(QWidget* window)
{
    auto* panel = new QColorDialog(window);
    panel->setOptions(QColorDialog::DontUseNativeDialog | QColorDialog::NoButtons);
    panel->setWindowTitle(localized("Colors"));
    closeWithWindow(panel);
    return panel;
}

std::shared_ptr<void> KXWidgetDialogs::colorPanel(
    QColor color, QWidget* window, std::function<void(QColor)> colorDidChange)
{
    static QPointer<QColorDialog> panel;
    static QMetaObject::Connection listener;
    if (!panel || panel->parentWidget() != windowFor(window)) {
        delete panel;
        panel = makeColorPanel(windowFor(window));
    }
    QObject::disconnect(listener);
    panel->setCurrentColor(color);
    listener = QObject::connect(
        panel, &QColorDialog::currentColorChanged, panel, std::move(colorDidChange));
    panel->show();
    panel->raise();
    return std::shared_ptr<void>(nullptr, [its = listener](void*) {
        if (panel && QObject::disconnect(its)) // else it is somebody else's by now
            panel->hide();
    });
}

void KXWidgetDialogs::beep() { QApplication::beep(); }
