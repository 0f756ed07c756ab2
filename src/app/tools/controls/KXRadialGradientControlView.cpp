#include "tools/controls/KXRadialGradientControlView.h"

#include "canvas/cursors.h"
#include "tools/controls/marks.h"

#include <QPainter>

// In points of the view.
static constexpr double leastRadius = 3, leastOuterRadius = 9, leastFeather = 6;
static constexpr double reachOfHandle = 5.5, reachOfLine = 5; // to both sides

// ---- between frame and view

KXRadialGradientControlView::Ovals KXRadialGradientControlView::ovals() const
{
    const auto [size, toView] = frame();
    const QPointF center(
        area.relativeOrigin.x() * size.width(), area.relativeOrigin.y() * size.height());
    const QPointF pixel = toView.map(center + QPointF(std::cos(area.tilt), std::sin(area.tilt)))
        - toView.map(center);
    const double pointsToPixel = std::hypot(pixel.x(), pixel.y());
    const double side = std::min(size.width(), size.height()) * pointsToPixel;
    return {toView.map(center), area.innerRadius * side, area.outerRadius * side, area.aspectRatio,
        pixel / pointsToPixel};
}

void KXRadialGradientControlView::setOvals(const Ovals& ovals)
{
    const auto [size, toView] = frame();
    const QTransform fromView = toView.inverted();
    const QPointF center = fromView.map(ovals.center);
    const QPointF point = fromView.map(ovals.center + ovals.axis) - center;
    const double pointsToSide
        = std::hypot(point.x(), point.y()) / std::min(size.width(), size.height());
    area.relativeOrigin = {center.x() / size.width(), center.y() / size.height()};
    area.innerRadius = ovals.inner * pointsToSide;
    area.outerRadius = ovals.outer * pointsToSide;
    area.aspectRatio = ovals.aspectRatio;
    area.tilt = std::atan2(point.y(), point.x());
}

// ---- geometry

QTransform KXRadialGradientControlView::Ovals::fromAxes() const
{
    return {axis.x(), axis.y(), -axis.y(), axis.x(), center.x(), center.y()};
}

double KXRadialGradientControlView::Ovals::radiusThrough(QPointF place) const
{
    return std::hypot(place.x(), place.y() / aspectRatio);
}

void KXRadialGradientControlView::Ovals::scaleTo(double innerRadius)
{
    outer = std::max(innerRadius + leastFeather, outer * innerRadius / inner);
    inner = innerRadius;
}

void KXRadialGradientControlView::Ovals::widenTo(double innerRadius)
{
    const double height = aspectRatio * inner;
    scaleTo(innerRadius);
    aspectRatio = height / inner;
}

// ---- changes

void KXRadialGradientControlView::reset()
{
    CanvasControl::reset();
    area = {};
}

void KXRadialGradientControlView::invert()
{
    area.isInverted = !area.isInverted;
    if (!waitForBeginning)
        shapeDidChange();
}

void KXRadialGradientControlView::change(const std::function<void(Ovals&)>& change)
{
    const QSizeF picture = visiblePicture().size();
    const double side = std::min(picture.width(), picture.height());
    Ovals changed
        = waitForBeginning ? Ovals{visiblePicture().center(), 0.2 * side, 0.4 * side} : ovals();
    change(changed);
    setOvals(changed);
    shapeDidChange();
}

void KXRadialGradientControlView::changeSize(double step)
{
    change([=](Ovals& ovals) { ovals.scaleTo(std::max(ovals.inner + step, leastRadius)); });
}

void KXRadialGradientControlView::changeFeather(double step)
{
    change([=](Ovals& ovals) {
        ovals.outer = std::max(ovals.outer + step, ovals.inner + leastFeather);
    });
}

void KXRadialGradientControlView::changeHeight(double step)
{
    change([=](Ovals& ovals) {
        const double height = ovals.aspectRatio * ovals.inner + step;
        ovals.aspectRatio = std::max(height, leastRadius) / ovals.inner;
    });
}

void KXRadialGradientControlView::changeWidth(double step)
{
    change([=](Ovals& ovals) { ovals.widenTo(std::max(ovals.inner + step, leastRadius)); });
}

void KXRadialGradientControlView::turnClockwise(double angle)
{
    change([=](Ovals& ovals) { ovals.axis = turned(ovals.axis, -angle); });
}

void KXRadialGradientControlView::moveBy(QPointF way)
{
    change([=, this](Ovals& ovals) { ovals.center = inPicture(ovals.center + way); });
}

// ---- the pointer

KXRadialGradientControlView::Part KXRadialGradientControlView::partAt(QPointF point) const
{
    if (waitForBeginning)
        return Part::NewOvals;
    const Ovals ovals = this->ovals();
    const QPointF place = ovals.fromAxes().inverted().map(point);
    const double x = std::abs(place.x()), y = std::abs(place.y());
    const auto isHandle = [=](double handleX, double handleY) {
        return std::abs(x - handleX) < reachOfHandle && std::abs(y - handleY) < reachOfHandle;
    };
    if (isHandle(ovals.inner, 0))
        return Part::InnerSide;
    if (isHandle(0, ovals.aspectRatio * ovals.inner))
        return Part::InnerEnd;
    if (isHandle(ovals.outer, 0))
        return Part::OuterSide;
    if (isHandle(0, ovals.aspectRatio * ovals.outer))
        return Part::OuterEnd;

    const double radius = ovals.radiusThrough(place);
    if (std::abs(ovals.inner - radius) < reachOfLine)
        return Part::InnerLine;
    if (std::abs(ovals.outer - radius) < reachOfLine)
        return Part::OuterLine;
    const bool isOnAxis = x < reachOfLine || y < reachOfLine;
    return isHandle(0, 0) || (radius < ovals.outer && !isOnAxis) ? Part::Inside : Part::Outside;
}

void KXRadialGradientControlView::hold(QPointF press)
{
    m_held = partAt(press);
    m_before = ovals();
}

// The held line or handle keeps its distance from the pointer.
KXRadialGradientControlView::Ovals KXRadialGradientControlView::resized(QPointF point) const
{
    const QTransform toAxes = m_before.fromAxes().inverted();
    const QPointF from = toAxes.map(press()), to = toAxes.map(point);
    const double wider = std::abs(to.x()) - std::abs(from.x());
    const double higher = std::abs(to.y()) - std::abs(from.y());
    const double larger = m_before.radiusThrough(to) - m_before.radiusThrough(from);
    const double narrowSide = std::min(m_before.aspectRatio, 1.);

    Ovals ovals = m_before;
    const auto& [center, inner, outer, aspectRatio, axis] = m_before;
    switch (m_held) {
    case Part::InnerSide:
        ovals.widenTo(std::max(inner + wider, leastRadius));
        break;
    case Part::OuterSide:
        ovals.widenTo(std::max((outer + wider) * inner / outer, leastRadius));
        break;
    case Part::InnerEnd:
        ovals.aspectRatio = std::max(aspectRatio * inner + higher, leastRadius) / inner;
        break;
    case Part::OuterEnd:
        ovals.aspectRatio = std::max(aspectRatio * outer + higher, leastOuterRadius) / outer;
        break;
    case Part::InnerLine:
        ovals.scaleTo(std::max(inner + larger, leastRadius / narrowSide));
        break;
    default:
        ovals.outer = std::max(outer + larger, inner + leastFeather / narrowSide);
    }
    return ovals;
}

bool KXRadialGradientControlView::dragTo(QPointF point)
{
    const QPointF way = point - press();
    Ovals ovals = m_before;
    switch (m_held) {
    case Part::NewOvals: {
        const QPointF toLine = inPicture(point) - press();
        const double radius = std::max(std::hypot(toLine.x(), toLine.y()), leastRadius);
        ovals = {press(), radius, 2 * radius};
        break;
    }
    case Part::Inside:
        ovals.center = inPicture(ovals.center + way);
        break;
    case Part::Outside:
        ovals.axis
            = turned(ovals.axis, angleOf(point - ovals.center) - angleOf(press() - ovals.center));
        break;
    default:
        ovals = resized(inPicture(point));
    }
    setOvals(ovals);
    return true;
}

QCursor KXRadialGradientControlView::cursorOver(QPointF point) const
{
    const Ovals ovals = this->ovals();
    const QTransform fromAxes = ovals.fromAxes();
    const QPointF place = fromAxes.inverted().map(point);
    const double outwards
        = angleOf(fromAxes.map(QPointF(ovals.aspectRatio * place.x(), place.y())) - ovals.center);
    switch (isHeld() ? m_held : partAt(point)) {
    case Part::NewOvals:
        return cursorWithImageName("img_cursor");
    case Part::Inside:
        return isHeld() ? Qt::ClosedHandCursor : Qt::OpenHandCursor;
    case Part::Outside:
        return rotationCursor(outwards - M_PI_4);
    case Part::InnerLine:
    case Part::OuterLine:
        return resizingCursor(outwards);
    default:
        return rescalingCursor(outwards);
    }
}

// ---- look

void KXRadialGradientControlView::paintShape(QPainter& painter) const
{
    const Ovals ovals = this->ovals();
    const QTransform fromAxes = ovals.fromAxes();
    const auto paintOval = [&](double radius, double opacity) {
        QPainterPath oval;
        oval.addEllipse(QPointF(), radius, ovals.aspectRatio * radius);
        paintLine(painter, fromAxes.map(oval), opacity);
    };
    paintOval(ovals.inner, 0.42);
    paintOval(ovals.outer, 1);
    for (const double side : {-1, 1}) {
        paintHandle(painter, fromAxes.map(QPointF(side * ovals.outer, 0)));
        paintHandle(painter, fromAxes.map(QPointF(0, side * ovals.aspectRatio * ovals.outer)));
    }
    paintCenterMark(painter, ovals.center);
}
