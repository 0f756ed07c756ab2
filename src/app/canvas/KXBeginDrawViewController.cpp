#include "canvas/KXBeginDrawViewController.h"

#include "canvas/OverlayLabel.h"

#include <QVBoxLayout>

QWidget* KXBeginDrawViewController::makeView()
{
    auto* view = new QWidget;
    view->setAttribute(Qt::WA_TransparentForMouseEvents);
    auto* rows = new QVBoxLayout(view);
    addOutlet(rows, messageTextField, "messageTextField");
    rows->setAlignment(messageTextField, Qt::AlignCenter);
    view->hide();
    return view;
}

void KXBeginDrawViewController::setMessage(const QString& message)
{
    view()->setVisible(!message.isEmpty());
    messageTextField->setText(message);
}
