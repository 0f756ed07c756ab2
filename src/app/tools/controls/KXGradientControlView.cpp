#include "tools/controls/KXGradientControlView.h"

#include "canvas/cursors.h"
#include "tools/controls/marks.h"

#include <QPainter>

static constexpr double reach = 15; // points to both sides of a line
static constexpr double leastHeightToTurn = 0.02; // of the picture; thinner ones are pulled apart

// ---- between frame and view

KXGradientControlView::Lines KXGradientControlView::lines() const
{
    const auto [size, toView] = frame();
    const QPointF middle(relativeOrigin.x() * size.width(), relativeOrigin.y() * size.height());
    const QPointF pixel
        = toView.map(middle + QPointF(std::sin(tilt), std::cos(tilt))) - toView.map(middle);
    const double pointsToPixel = std::hypot(pixel.x(), pixel.y());
    return {
        toView.map(middle), relativeHeight * size.height() * pointsToPixel, pixel / pointsToPixel};
}

void KXGradientControlView::setLines(const Lines& lines)
{
    const auto [size, toView] = frame();
    const QTransform fromView = toView.inverted();
    const QPointF middle = fromView.map(lines.middle);
    const QPointF point = fromView.map(lines.middle + lines.towardsFull) - middle;
    relativeOrigin = {middle.x() / size.width(), middle.y() / size.height()};
    relativeHeight = lines.height * std::hypot(point.x(), point.y()) / size.height();
    tilt = std::atan2(point.x(), point.y());
}

// ---- changes

void KXGradientControlView::change(const std::function<void(Lines&)>& change)
{
    Lines changed = waitForBeginning ? Lines{visiblePicture().center()} : lines();
    change(changed);
    setLines(changed);
    shapeDidChange();
}

void KXGradientControlView::changeSize(double step)
{
    change([=](Lines& lines) { lines.height = std::max(lines.height + step, 0.); });
}

void KXGradientControlView::turnClockwise(double angle)
{
    change([=](Lines& lines) { lines.towardsFull = turned(lines.towardsFull, -angle); });
}

void KXGradientControlView::moveBy(QPointF way)
{
    change([=, this](Lines& lines) { lines.middle = inPicture(lines.middle + way); });
}

// ---- the pointer

KXGradientControlView::Part KXGradientControlView::partAt(QPointF point) const
{
    if (waitForBeginning)
        return Part::NewLines;
    const auto [middle, height, towardsFull] = lines();
    const QPointF way = point - middle;
    const double up = QPointF::dotProduct(way, towardsFull);
    const double along = way.x() * towardsFull.y() - way.y() * towardsFull.x();
    if (std::abs(up) < reach) {
        if (std::abs(along) < reach)
            return Part::Middle;
        const bool canTurn = height > leastHeightToTurn * visiblePicture().height();
        return canTurn ? Part::MiddleLine : Part::FullLine;
    }
    return std::abs(up - height) < reach ? Part::FullLine
        : std::abs(up + height) < reach  ? Part::EmptyLine
                                         : Part::Nothing;
}

void KXGradientControlView::hold(QPointF press)
{
    m_held = partAt(press);
    m_before = lines();
}

// The other outer line stays, unless the middle would leave the picture. Pulled across it, the
// gradient runs the other way.
KXGradientControlView::Lines KXGradientControlView::stretched(double way, double side) const
{
    const auto& [middle, height, towardsFull] = m_before;
    const QPointF pulled = middle + (side * height + way) * towardsFull;
    Lines lines = m_before;
    lines.middle = inPicture(middle + way / 2 * towardsFull);
    lines.height = side * QPointF::dotProduct(pulled - lines.middle, towardsFull);
    if (lines.height < 0) {
        lines.height = -lines.height;
        lines.towardsFull = -towardsFull;
    }
    return lines;
}

bool KXGradientControlView::dragTo(QPointF point)
{
    const QPointF way = point - press();
    Lines lines = m_before;
    switch (m_held) {
    case Part::Nothing:
        return false;
    case Part::NewLines: {
        lines.middle = inPicture(press() + way / 2);
        const QPointF toPress = press() - lines.middle;
        lines.height = std::hypot(toPress.x(), toPress.y());
        if (lines.height == 0)
            return false;
        lines.towardsFull = toPress / lines.height;
        break;
    }
    case Part::Middle:
        lines.middle = inPicture(lines.middle + way);
        break;
    case Part::MiddleLine:
        lines.towardsFull = turned(
            lines.towardsFull, angleOf(point - lines.middle) - angleOf(press() - lines.middle));
        break;
    case Part::FullLine:
    case Part::EmptyLine:
        lines = stretched(
            QPointF::dotProduct(way, lines.towardsFull), m_held == Part::FullLine ? 1 : -1);
        break;
    }
    setLines(lines);
    return true;
}

QCursor KXGradientControlView::cursorOver(QPointF point) const
{
    switch (isHeld() ? m_held : partAt(point)) {
    case Part::Nothing:
        return Qt::ArrowCursor;
    case Part::NewLines:
        return isHeld() ? Qt::ClosedHandCursor : Qt::ArrowCursor;
    case Part::MiddleLine:
        return rotationCursor(angleOf(point - lines().middle) - M_PI_4);
    default:
        return isHeld() ? Qt::ClosedHandCursor : Qt::OpenHandCursor;
    }
}

// ---- look

void KXGradientControlView::paintShape(QPainter& painter) const
{
    const auto [middle, height, towardsFull] = lines();
    const QPointF along(towardsFull.y(), -towardsFull.x());
    const double length = visiblePicture().width() + visiblePicture().height(); // across all of it
    const auto paintPart = [&](QPointF place, double from, double to, double opacity) {
        QPainterPath line(place + from * along);
        line.lineTo(place + to * along);
        paintLine(painter, line, opacity);
    };
    for (const double side : {-1, 1})
        paintPart(middle + side * height * towardsFull, -length, length, 1);
    for (const double side : {-1, 1})
        paintPart(middle, side * centerMarkRadius, side * length, 0.42);
    paintCenterMark(painter, middle);
}
