#include "tools/masks/KXLuminocityMaskCell.h"

#include "theme/painting.h"
#include "theme/theme.h"

#include <QPainter>

KXLuminocityMaskCell::KXLuminocityMaskCell(int number)
    : m_number(number)
{
    setText(QString::number(number));
    setFont(kitFont(12));
    setCheckable(true);
    setFocusPolicy(Qt::TabFocus);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
}

QSize KXLuminocityMaskCell::sizeHint() const { return {24, theme().controlHeight}; }

void KXLuminocityMaskCell::paintEvent(QPaintEvent*)
{
    const int gray = 255 * m_number / lastNumber;
    const QColor border = m_number < 2 ? theme().line : QColor(); // else lost on a dark panel
    QPainter painter(this);
    paintShape(painter, rect(), 0, QColor(gray, gray, gray), border);
    if (isChecked())
        paintShape(painter, rect().adjusted(2, 2, -2, -2), theme().cornerRadius, theme().accent);
    painter.setPen(isChecked() ? theme().accentText : m_number < 6 ? Qt::white : QColor("#404040"));
    painter.drawText(rect(), Qt::AlignCenter, text());
    if (showsFocus(this))
        paintFocus(painter, rect(), 0);
}
