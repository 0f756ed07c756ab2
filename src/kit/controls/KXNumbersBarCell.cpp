#include "controls/KXNumbersBarCell.h"

#include "theme/painting.h"
#include "theme/theme.h"

#include <QKeyEvent>
#include <QPainter>

KXNumbersBarCell::KXNumbersBarCell(int ownNumber, double backgroundIntensity, QWidget* parent)
    : QAbstractButton(parent)
    , number(ownNumber)
    , m_backgroundIntensity(backgroundIntensity)
{
    setCheckable(true);
    setText(QString::number(number)); // for screen readers too
    setFont(kitFont(10, QFont::Medium));
    setFocusPolicy(Qt::NoFocus);
}

void KXNumbersBarCell::mouseDidCross()
{
    update();
    const auto report = callback;
    if (report && !isChecked() && !visibleRegion().isEmpty())
        report();
}

void KXNumbersBarCell::enterEvent(QEnterEvent*) { mouseDidCross(); }

void KXNumbersBarCell::leaveEvent(QEvent*) { mouseDidCross(); }

void KXNumbersBarCell::mousePressEvent(QMouseEvent* event)
{
    if (event->button() == Qt::LeftButton)
        click();
}

void KXNumbersBarCell::keyPressEvent(QKeyEvent* event)
{
    static const QList<int> moves{Qt::Key_Left, Qt::Key_Right, Qt::Key_Home, Qt::Key_End};
    if (moves.contains(event->key()))
        event->ignore(); // the bar leads to another cell
    else
        QAbstractButton::keyPressEvent(event);
}

void KXNumbersBarCell::paintEvent(QPaintEvent*)
{
    const QColor tone = QColor::fromRgbF(
        float(m_backgroundIntensity), float(m_backgroundIntensity), float(m_backgroundIntensity));
    const QColor readable = m_backgroundIntensity < 0.5 ? Qt::white : Qt::black;
    const bool isMarked = showsFocus(this) || (underMouse() && !isChecked());
    const QColor mark = isChecked() ? theme().text : theme().accent;

    QPainter painter(this);
    paintShape(
        painter, rect(), 2, isChecked() ? theme().accent : tone, isMarked ? mark : QColor(), 1.5);
    painter.setPen(isChecked() ? theme().accentText : readable);
    painter.drawText(rect(), Qt::AlignCenter, text());
}
