#include "lists/FocusRing.h"

#include "theme/painting.h"
#include "theme/theme.h"

#include <QPainter>

FocusRing::FocusRing(QWidget* parent, const QWidget* owner)
    : QWidget(parent)
    , m_owner(owner)
{
    setAttribute(Qt::WA_TransparentForMouseEvents);
    hide();
}

void FocusRing::showAround(const QRect& rect)
{
    setGeometry(rect);
    setVisible(!rect.isEmpty());
    raise();
}

void FocusRing::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    if (showsFocus(m_owner))
        paintFocus(painter, rect(), theme().cornerRadius);
}
