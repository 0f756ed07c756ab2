/*
 * Paints a fade from dark to clear over the top of a list, visible while the list is scrolled away
 * from its top.
 */
#include "lists/ListShadow.h"

#include "lists/KXSOutlineView.h"

#include <QEvent>
#include <QPainter>

static constexpr int kHeight = 6;

ListShadow::ListShadow(KXSOutlineView* list)
    : QWidget(list)
{
    setAttribute(Qt::WA_TransparentForMouseEvents);
    hide();
    // No layout manages the shadow, so it watches the list to keep its width.
    list->installEventFilter(this);
    m_observers.add(kKXSOutlineViewDidChangeStateScrollNotification, list,
        [this](bool isScrolled) { setVisible(isScrolled); });
}

bool ListShadow::eventFilter(QObject*, QEvent* event)
{
    if (event->type() == QEvent::Resize)
        resize(parentWidget()->width(), kHeight);
    return false;
}

void ListShadow::paintEvent(QPaintEvent*)
{
    QLinearGradient shadow(0, 0, 0, height());
    shadow.setColorAt(0, QColor(0, 0, 0, 110));
    shadow.setColorAt(1, Qt::transparent);
    QPainter(this).fillRect(rect(), shadow);
}
