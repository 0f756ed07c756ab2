#include "theme/bars.h"

#include "theme/painting.h"
#include "theme/states.h"
#include "theme/theme.h"
#include "time/KXDelayedCall.h"

#include <QPainter>
#include <QPointer>
#include <QWidget>

static const double kTrack = 4; // of a progress bar
static const int kHandle = 18; // of a slider: the knob and its focus ring
static const double kKnob = 12;
static const int kShortestKnob = 28;

// A stripe of some thickness along the middle of a rectangle.
static QRectF stripe(const QRectF& rect, bool isFlat, double thickness)
{
    const double across = ((isFlat ? rect.height() : rect.width()) - thickness) / 2;
    return isFlat ? rect.adjusted(0, across, 0, -across) : rect.adjusted(across, 0, -across, 0);
}

static bool isHorizontal(const QStyleOptionSlider& bar)
{
    return bar.orientation == Qt::Horizontal;
}

static int lengthOf(const QStyleOptionSlider& bar)
{
    return isHorizontal(bar) ? bar.rect.width() : bar.rect.height();
}

static int placeOfValue(const QStyleOptionSlider& bar, int value, int room)
{
    return QStyle::sliderPositionFromValue(bar.minimum, bar.maximum, value, room, bar.upsideDown);
}

// What lies between two points along a bar.
static QRect between(const QStyleOptionSlider& bar, int from, int to)
{
    const QRect place = isHorizontal(bar) ? QRect(from, 0, to - from, bar.rect.height())
                                          : QRect(0, from, bar.rect.width(), to - from);
    return place.translated(bar.rect.topLeft());
}

QRect sliderPart(const QStyleOptionSlider& slider, QStyle::SubControl part)
{
    if (part != QStyle::SC_SliderHandle)
        return slider.rect;
    const int start = placeOfValue(slider, slider.sliderPosition, lengthOf(slider) - kHandle);
    return between(slider, start, start + kHandle);
}

static void paintTicks(QPainter& painter, const QStyleOptionSlider& slider)
{
    const int step = slider.tickInterval > 0 ? slider.tickInterval : std::max(slider.pageStep, 1);
    const int room = lengthOf(slider) - kHandle;
    if ((qint64(slider.maximum) - slider.minimum) / step > room / 3)
        return; // too close to tell them apart
    for (qint64 value = slider.minimum; value <= slider.maximum; value += step) {
        const int place = placeOfValue(slider, int(value), room) + kHandle / 2;
        QRect above = between(slider, place, place + 1), below = above;
        if (isHorizontal(slider)) {
            above.setHeight(3);
            below.setTop(below.bottom() - 2);
        } else {
            above.setWidth(3);
            below.setLeft(below.right() - 2);
        }
        if (slider.tickPosition & QSlider::TicksAbove)
            painter.fillRect(above, theme().disabledText);
        if (slider.tickPosition & QSlider::TicksBelow)
            painter.fillRect(below, theme().disabledText);
    }
}

static void paintKnob(QPainter& painter, const QStyleOptionSlider& slider, QPointF center)
{
    const double radius = isHovered(slider) ? kKnob / 2 : kKnob / 2 - 1;
    const QRectF knob(center.x() - radius, center.y() - radius, 2 * radius, 2 * radius);
    paintShape(painter, knob, radius,
        isHovered(slider)       ? QColor(Qt::white)
            : isEnabled(slider) ? theme().secondaryText
                                : theme().disabledText,
        theme().window);
    if (showsFocus(slider))
        paintFocus(painter, knob.adjusted(-3, -3, 3, 3), radius + 3);
}

void paintSlider(QPainter& painter, const QStyleOptionSlider& slider)
{
    if (slider.tickPosition != QSlider::NoTicks)
        paintTicks(painter, slider);

    const int margin = int(kHandle - kKnob) / 2; // the knob at its end covers the end of the track
    const QRectF reach = between(slider, margin, lengthOf(slider) - margin);
    const QRectF track = onPixels(painter, stripe(reach, isHorizontal(slider), 3));
    paintShape(painter, track, 1.5, isEnabled(slider) ? theme().hovered : theme().raised);

    QPointF center = QRectF(sliderPart(slider, QStyle::SC_SliderHandle)).center();
    isHorizontal(slider) ? center.setY(track.center().y()) : center.setX(track.center().x());
    QRectF done = track; // from the smallest value to the knob
    if (isHorizontal(slider))
        slider.upsideDown ? done.setLeft(center.x()) : done.setRight(center.x());
    else
        slider.upsideDown ? done.setTop(center.y()) : done.setBottom(center.y());
    paintShape(painter, done, 1.5,
        isHovered(slider)       ? theme().text
            : isEnabled(slider) ? theme().secondaryText
                                : theme().selection);
    paintKnob(painter, slider, center);
}

void paintScrollBar(QPainter& painter, const QStyleOptionSlider& bar)
{
    if (bar.maximum <= bar.minimum)
        return;
    const bool isUsed = isHovered(bar) || isPressed(bar);
    const QRectF place = scrollBarPart(bar, QStyle::SC_ScrollBarSlider);
    const double thickness = isUsed ? 6 : 4;
    paintShape(painter, stripe(place.adjusted(2, 2, -2, -2), isHorizontal(bar), thickness),
        thickness / 2,
        isPressed(bar) ? theme().secondaryText
            : isUsed   ? theme().disabledText
                       : theme().selection);
}

QRect scrollBarPart(const QStyleOptionSlider& bar, QStyle::SubControl part)
{
    const int length = lengthOf(bar);
    const double shown = bar.pageStep / (double(bar.maximum) - bar.minimum + bar.pageStep);
    const int knob = std::min(std::max(int(length * shown), kShortestKnob), length);
    const int start = placeOfValue(bar, bar.sliderPosition, length - knob);
    const bool isBefore = (part == QStyle::SC_ScrollBarSubPage) != bar.upsideDown;

    QRect place; // none for arrows
    if (part == QStyle::SC_ScrollBarSlider)
        place = between(bar, start, start + knob);
    else if (part == QStyle::SC_ScrollBarGroove)
        place = bar.rect;
    else if (part == QStyle::SC_ScrollBarSubPage || part == QStyle::SC_ScrollBarAddPage)
        place = isBefore ? between(bar, 0, start) : between(bar, start + knob, length);
    return QStyle::visualRect(bar.direction, bar.rect, place);
}

// Paints all busy bars again soon, as long as they show.
static void paintAgain(QObject* view)
{
    static QList<QPointer<QWidget>> views;
    static KXDelayedCall nextFrame;
    views << static_cast<QWidget*>(view);
    if (nextFrame.isPending())
        return;
    nextFrame.start(0.03, [] {
        for (const auto& busy : std::exchange(views, {})) {
            if (busy)
                busy->update();
        }
    });
}

static QRectF doneIn(const QStyleOptionProgressBar& bar, const QRectF& track)
{
    if (bar.maximum <= bar.minimum) { // how far is unknown: a part wanders through
        paintAgain(bar.styleObject);
        const double place = std::fmod(currentTime() / 1.4, 1) * 1.3 - 0.3;
        return track.intersected(
            {track.x() + place * track.width(), track.y(), 0.3 * track.width(), track.height()});
    }
    const double done = (double(bar.progress) - bar.minimum) / (double(bar.maximum) - bar.minimum);
    QRectF part = track;
    part.setWidth(track.width() * std::clamp(done, 0.0, 1.0));
    return part;
}

void paintProgressBar(QPainter& painter, const QStyleOptionProgressBar& bar)
{
    QRectF track = bar.rect;
    if (bar.textVisible && !bar.text.isEmpty()) {
        const int width = bar.fontMetrics.horizontalAdvance("100%");
        const int text = std::max(width, bar.fontMetrics.horizontalAdvance(bar.text));
        painter.setPen(isEnabled(bar) ? theme().secondaryText : theme().disabledText);
        painter.drawText(bar.rect, Qt::AlignRight | Qt::AlignVCenter, bar.text);
        track.adjust(0, 0, -text - theme().spacing, 0);
    }
    track = stripe(track, true, kTrack);
    paintShape(painter, track, kTrack / 2, theme().raised);
    const QRectF done = doneIn(bar, track);
    if (done.width() > 0)
        paintShape(painter, done, kTrack / 2, isEnabled(bar) ? theme().accent : theme().selection);
}
