/*
 * Draws a turning arc whose angle comes from the clock, not from a count of frames, so late frames
 * don't slow it down. turn asks for a repaint and books the next call, about 30 times a second.
 * The chain ends when the spinner stops or is hidden, and showEvent picks it up again.
 */
#include "views/KXSSpinner.h"

#include "resources/KXSLocalization.h"
#include "theme/theme.h"

#include <QPainter>

static const double secondsPerTurn = 1;

KXSSpinner::KXSSpinner(QWidget* parent)
    : QWidget(parent)
{
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

void KXSSpinner::startAnimation()
{
    // A second start changes nothing, so the arc doesn't jump back to its beginning.
    if (std::exchange(m_isAnimating, true))
        return;
    setAccessibleName(localized("Busy"));
    m_beginning = currentTime();
    turn();
}

void KXSSpinner::stopAnimation()
{
    m_isAnimating = false;
    setAccessibleName({});
    m_nextFrame.cancel();
    update();
}

void KXSSpinner::setClockwise(bool isClockwise) { m_isClockwise = isClockwise; }

void KXSSpinner::turn()
{
    update();
    if (m_isAnimating && isVisible())
        m_nextFrame.start(1.0 / 30, [this] { turn(); });
}

void KXSSpinner::showEvent(QShowEvent*) { turn(); }

void KXSSpinner::paintEvent(QPaintEvent*)
{
    if (!m_isAnimating)
        return;
    const double turns = m_isAnimating ? (currentTime() - m_beginning) / secondsPerTurn : 0;
    // Clockwise, a quarter of a second after the start, this is -90, and the arc begins at 90 - 90
    // = 0 degrees, at three o'clock.
    const double angle
        = (m_isClockwise ? -360 : 360) * std::fmod(turns, 1); // Qt counts angles counterclockwise
    const double side = std::min(width(), height()), thickness = std::max(1.5, side / 10);
    // Smaller by the thickness, as half of the pen's line falls outside the circle.
    QRectF circle(0, 0, side - thickness, side - thickness);
    circle.moveCenter(QRectF(rect()).center());

    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(theme().line, thickness));
    painter.drawEllipse(circle);
    painter.setPen(QPen(theme().text, thickness, Qt::SolidLine, Qt::RoundCap));
    // Qt wants sixteenths of a degree; the arc is 100 degrees long and starts from the top.
    painter.drawArc(circle, int(16 * (90 + angle)), 16 * 100);
}
