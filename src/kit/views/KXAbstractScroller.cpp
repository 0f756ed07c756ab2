/*
 * Draws a scroll bar as a bare knob, while a wider strip around it takes the mouse. The size hint
 * asks for the knob's width plus room on both sides. initStyleOption then fits the groove into the
 * contents margins, and paintEvent asks the style where the slider lies in it and paints a thinner
 * knob along its middle.
 */
#include "views/KXAbstractScroller.h"

#include "theme/bars.h"
#include "theme/painting.h"

#include <QPainter>
#include <QStyleOptionSlider>

static const int kRoomForTheHand = 3; // on each side of the knob

KXAbstractScroller::KXAbstractScroller(
    Qt::Orientation orientation, QColor knobColor, int width, int cornerRadius)
    : QScrollBar(orientation)
    , m_knobColor(std::move(knobColor))
    , m_width(width)
    , m_cornerRadius(cornerRadius)
{
    setProperty(kLiesOverContent, true);
}

// The 4 is the constructor's default width, so this gives 4 + 2 * 3 = 10; the two have to change
// together.
int KXAbstractScroller::defaultScrollerWidth() { return 4 + 2 * kRoomForTheHand; }

QSize KXAbstractScroller::sizeHint() const
{
    const QMargins margins = contentsMargins();
    const int thickness = m_width + 2 * kRoomForTheHand;
    const QSize size = orientation() == Qt::Vertical ? QSize(thickness, 60) : QSize(60, thickness);
    return size.grownBy(margins);
}

// The knob keeps away from the ends, but can be grabbed beside it.
void KXAbstractScroller::initStyleOption(QStyleOptionSlider* option) const
{
    QScrollBar::initStyleOption(option);
    const QRect inside = contentsRect();
    // Margins shorten the groove only lengthwise. Across, it keeps the full thickness, so a press
    // next to the thin knob still hits the slider.
    option->rect = orientation() == Qt::Vertical
        ? QRect(0, inside.top(), width(), inside.height())
        : QRect(inside.left(), 0, inside.width(), height());
}

void KXAbstractScroller::paintEvent(QPaintEvent*)
{
    if (maximum() <= minimum())
        return;
    QStyleOptionSlider option;
    initStyleOption(&option);
    const QRect place
        = style()->subControlRect(QStyle::CC_ScrollBar, &option, QStyle::SC_ScrollBarSlider, this);
    const QRectF inside = place & contentsRect();
    const bool isUsed = underMouse() || isSliderDown();

    QRectF knob = orientation() == Qt::Vertical
        ? QRectF(inside.center().x() - m_width / 2.0, inside.top(), m_width, inside.height())
        : QRectF(inside.left(), inside.center().y() - m_width / 2.0, inside.width(), m_width);
    QPainter painter(this);
    // A radius above half the width is cut to it: the defaults 5 and 4 give 2, which makes the
    // ends fully round.
    paintShape(painter, knob, std::min(double(m_cornerRadius), m_width / 2.0),
        isUsed ? m_knobColor.lighter(140) : m_knobColor);
}
