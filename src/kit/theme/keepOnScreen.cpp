#include "theme/keepOnScreen.h"

#include <QPointer>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>
#include <QVBoxLayout>

static constexpr QSize frameOfDesktop(16, 48); // at most

QSize roomOnScreen(const QWidget& window)
{
    return window.screen()->availableSize() - frameOfDesktop;
}

static void scrollContent(QWidget& window)
{
    const QSize wished = window.layout()->totalSizeHint();
    const QPointer<QWidget> focused = window.focusWidget();
    auto* content = new QWidget;
    content->setLayout(window.layout()); // takes the views along
    auto* area = new QScrollArea;
    area->setFrameShape(QFrame::NoFrame);
    area->setFocusPolicy(Qt::NoFocus);
    area->setWidgetResizable(true);
    area->setWidget(content);
    auto* rows = new QVBoxLayout(&window);
    rows->setContentsMargins({});
    rows->addWidget(area);
    area->show();
    if (focused) // lost it on the way
        focused->setFocus();
    window.resize(wished + QSize(area->verticalScrollBar()->sizeHint().width(), 0));
}

void keepOnScreen(QWidget& window)
{
    const QSize room = roomOnScreen(window);
    const QSize needed = window.layout() ? window.layout()->totalMinimumSize() : QSize();
    if (needed != needed.boundedTo(room))
        scrollContent(window);
    window.setMinimumSize(window.minimumSize().boundedTo(room));
    window.resize(window.size().boundedTo(room));
}
