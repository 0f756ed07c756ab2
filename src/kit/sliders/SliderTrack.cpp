/*
 * Converts between fractions and x positions on a slider's bar, and paints the bar and its knob.
 * xOf() and fractionAt() undo each other over a span set in from both ends, which painting and hit
 * testing share. The knob is drawn over the bar; a disabled bar fades by opacity, a disabled knob
 * changes color.
 */
#include "sliders/SliderTrack.h"

#include "theme/painting.h"
#include "theme/theme.h"

#include <QLinearGradient>
#include <QPainter>

static constexpr double kKnobRadius = 6, kCalmKnobRadius = 4;

static double between(double from, double to, double progress)
{
    return from + (to - from) * progress;
}

static QColor between(const QColor& from, const QColor& to, double progress)
{
    return QColor::fromRgbF(float(between(from.redF(), to.redF(), progress)),
        float(between(from.greenF(), to.greenF(), progress)),
        float(between(from.blueF(), to.blueF(), progress)));
}

double SliderTrack::xOf(double fraction) const
{
    // Set in by the small knob's radius, so that this knob just touches the ends: an area from 0
    // to 108 gives 4 to 104.
    return between(area.left() + kCalmKnobRadius, area.right() - kCalmKnobRadius, fraction);
}

double SliderTrack::fractionAt(double x) const
{
    // An area no wider than the two insets would otherwise divide by zero or a negative length.
    return (x - xOf(0)) / std::max(1.0, xOf(1) - xOf(0));
}

// A large knob keeps within the bar where a small one touches its end.
double SliderTrack::knobX(double radius) const
{
    // At fraction 0 in an area that begins at 0, xOf() gives 4 and a radius of 6 moves the middle
    // to 6. In an area too narrow for the knob the left edge wins.
    return std::max(area.left() + radius, std::min(xOf(knob), area.right() - radius));
}

QRectF SliderTrack::knobRect() const
{
    const QPointF center(knobX(kKnobRadius), area.center().y());
    return QRectF(center, center).adjusted(-kKnobRadius, -kKnobRadius, kKnobRadius, kKnobRadius);
}

QRectF SliderTrack::barOn(const QPainter& painter) const
{
    const double height = colors.isEmpty() ? 3 : 5;
    const QPointF corner(area.left(), area.center().y() - height / 2);
    return onPixels(painter, {corner, QSizeF(area.width(), height)});
}

void SliderTrack::paint(QPainter& painter) const
{
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setOpacity(isEnabled ? 1 : 0.4);
    paintBar(painter);
    painter.setOpacity(1);
    paintKnob(painter);
    painter.restore();
}

void SliderTrack::paintBar(QPainter& painter) const
{
    const QRectF bar = barOn(painter);
    const double radius = bar.height() / 2;
    if (!colors.isEmpty()) {
        QLinearGradient gradient(xOf(0), 0, xOf(1), 0);
        for (int i = 0; i < colors.size(); ++i) {
            // Three colors fall on 0, 0.5 and 1. A single color would divide by zero without the
            // lower limit of 1.
            const double even = double(i) / std::max(1, int(colors.size()) - 1);
            // A color without a location takes its even place. Clamped because QGradient ignores
            // stops outside 0 to 1.
            gradient.setColorAt(std::clamp(locations.value(i, even), 0.0, 1.0), colors[i]);
        }
        painter.setBrush(gradient);
        painter.drawRoundedRect(bar, radius, radius);
        return;
    }
    painter.setBrush(theme().hovered);
    painter.drawRoundedRect(bar, radius, radius);
    // At an end of the track, the stretch from the bar's edge to the middle of the knob would
    // otherwise still be lit.
    if (knob == fillFrom)
        return;

    // From an end of the track the light begins with the bar itself, not below the knob.
    const double begin = fillFrom <= 0 ? bar.left() : fillFrom >= 1 ? bar.right() : xOf(fillFrom);
    // The knob may stand on either side: filled from 0.5 with the knob at 0.2, the light runs from
    // 0.2 to 0.5. The list form of minmax returns copies, so nothing refers to the temporary from
    // xOf().
    const auto [left, right] = std::minmax({begin, xOf(knob)});
    painter.setBrush(between(theme().secondaryText, theme().text, attention));
    painter.drawRoundedRect(QRectF(left, bar.top(), right - left, bar.height()), radius, radius);
}

void SliderTrack::paintKnob(QPainter& painter) const
{
    const double growth = isKnobCalm ? attention : 1;
    const double radius = between(kCalmKnobRadius, kKnobRadius, growth);
    // The focus ring reaches 1.75 beyond the knob, so 2 more keeps it within the area.
    const QPointF center(knobX(hasFocus ? radius + 2 : radius), barOn(painter).center().y());
    painter.setBrush(theme().window); // keeps the knob apart from any track
    painter.drawEllipse(center, radius, radius);
    painter.setBrush(
        isEnabled ? between(theme().secondaryText, Qt::white, attention) : theme().disabledText);
    // One pixel smaller, which leaves a rim of the window's color around the knob.
    painter.drawEllipse(center, radius - 1, radius - 1);
    if (hasFocus) {
        painter.setPen(QPen(theme().accent, 1.5));
        painter.setBrush(Qt::NoBrush);
        painter.drawEllipse(center, radius + 1, radius + 1);
    }
}
