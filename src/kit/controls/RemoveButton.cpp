#include "controls/RemoveButton.h"

#include "resources/KXSLocalization.h"
#include "theme/painting.h"
#include "theme/theme.h"

#include <QPainter>

RemoveButton::RemoveButton(QWidget* parent)
    : QAbstractButton(parent)
{
    setFocusPolicy(Qt::NoFocus);
    setToolTip(localized("Remove"));
    setAccessibleName(toolTip());
    setAttribute(Qt::WA_Hover);
    setFixedSize(24, 24);
}

void RemoveButton::paintEvent(QPaintEvent*)
{
    if (hidesAtRest && !parentWidget()->underMouse() && !hasFocus())
        return;
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(isDown() ? theme().pressed : underMouse() ? theme().hovered : theme().window);
    const QRectF disk = QRectF(rect()).adjusted(3, 3, -3, -3);
    painter.drawEllipse(disk);
    painter.setPen(QPen(theme().text, 1.5, Qt::SolidLine, Qt::RoundCap));
    const QRectF cross = disk.adjusted(6, 6, -6, -6);
    painter.drawLine(cross.topLeft(), cross.bottomRight());
    painter.drawLine(cross.topRight(), cross.bottomLeft());
    if (showsFocus(this))
        paintFocus(painter, disk.adjusted(-2, -2, 2, 2), disk.width() / 2 + 2);
}
