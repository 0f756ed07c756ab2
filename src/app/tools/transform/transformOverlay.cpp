#include "tools/transform/transformOverlay.h"

#include <QPainter>
#include <QPainterPath>

#include <array>

static constexpr QColor shade(0, 0, 0, 110);

// Half of its sides, seen from the middle.
static std::pair<QPointF, QPointF> halves(const QTransform& toView)
{
    const QPointF center = toView.map(QPointF());
    return {toView.map(QPointF(1, 0)) - center, toView.map(QPointF(0, 1)) - center};
}

static double lengthOf(QPointF way) { return std::hypot(way.x(), way.y()); }

double reachOfHandle(const QTransform& toView)
{
    const auto [right, up] = halves(toView);
    return std::min({8., lengthOf(right) / 3, lengthOf(up) / 3});
}

// ---- outline

namespace {

struct Side {
    QPointF start, way;
    double from = 0, to = 1; // the part that counts, in fractions of the way

    bool isThere() const { return from < to; }
    QLineF line() const { return {start + from * way, start + to * way}; }

    // Leaves only what lies between these places.
    void limitLevel(double least, double most) { limit(start.x(), way.x(), least, most); }
    void limitUpright(double least, double most) { limit(start.y(), way.y(), least, most); }

private:
    void limit(double position, double distance, double least, double most)
    {
        if (distance == 0) {
            to = position < least || position > most ? 0 : to;
            return;
        }
        const auto [first, last]
            = std::minmax({(least - position) / distance, (most - position) / distance});
        from = std::max(from, first);
        to = std::min(to, last);
    }
};

} // namespace

static std::array<Side, 4> sidesOf(const QTransform& toView)
{
    const QPolygonF corners = toView.map(QPolygonF(QRectF(-1, -1, 2, 2)));
    std::array<Side, 4> sides;
    for (int i = 0; i < 4; ++i)
        sides[i] = {corners[i], corners[i + 1] - corners[i]};
    return sides;
}

static void paintOutline(QPainter& painter, const QTransform& toView, int dashPhase)
{
    const QRectF place = painter.clipBoundingRect().adjusted(-2, -2, 2, 2);
    QPen dashes(Qt::white, 1, Qt::CustomDashLine, Qt::FlatCap);
    dashes.setDashPattern({5, 5});
    for (Side& side : sidesOf(toView)) {
        side.limitLevel(place.left(), place.right());
        side.limitUpright(place.top(), place.bottom());
        if (!side.isThere())
            continue;
        painter.setPen(QPen(shade, 1));
        painter.drawLine(side.line());
        dashes.setDashOffset(std::fmod(dashPhase + side.from * lengthOf(side.way), 10));
        painter.setPen(dashes);
        painter.drawLine(side.line());
    }
}

// In bands across the view, since the box around a whole slanting side would be nearly all of it.
std::vector<QRectF> placesOfOutline(const QTransform& toView, QRectF view)
{
    constexpr double height = 90, margin = 6; // points; handles lie beside the line
    std::vector<QRectF> places;
    for (double y = view.top(); y < view.bottom(); y += height)
        for (Side& side : sidesOf(toView)) {
            side.limitUpright(y - margin, y + height + margin);
            if (!side.isThere())
                continue;
            const QRectF part = QRectF(side.line().p1(), side.line().p2()).normalized();
            const QRectF place(part.left() - margin, y, part.width() + 2 * margin, height);
            if (place.intersects(view))
                places.push_back(place & view);
        }
    return places;
}

// ---- handles

static QPointF withLength(QPointF way, double length)
{
    const double now = lengthOf(way);
    return now > 0 ? way * length / now : QPointF();
}

// Just inside of the outline, where the strip above the canvas doesn't hide them: a corner reaches
// along both of its sides, the middle of a side to both of its ends.
static QPainterPath handles(const QTransform& toView, QRectF visible)
{
    static constexpr double longest = 16, distance = 1.5;
    const auto [right, up] = halves(toView);
    const auto along
        = [](QPointF half) { return withLength(half, std::min(longest, lengthOf(half) / 3)); };
    const QPointF level = along(right), upright = along(up);
    QPainterPath path;
    for (const QPoint side : sidesOfFrame) {
        const QPointF place = toView.map(QPointF(side)) - withLength(side.x() * right, distance)
            - withLength(side.y() * up, distance);
        QPolygonF line{place - upright, place + upright};
        if (side.x() && side.y())
            line = QPolygonF{place - side.x() * level, place, place - side.y() * upright};
        else if (side.y())
            line = QPolygonF{place - level, place + level};
        if (line.boundingRect().adjusted(-4, -4, 4, 4).intersects(visible))
            path.addPolygon(line);
    }
    return path;
}

// An upright frame stands on whole points, so that its lines are sharp.
static QTransform onPoints(const QTransform& toView)
{
    const auto [right, up] = halves(toView);
    if (std::min(std::abs(right.x()), std::abs(right.y())) > 0.01)
        return toView;
    const QRectF place = toView.mapRect(QRectF(-1, -1, 2, 2));
    const QRectF whole(QPointF(place.topLeft().toPoint()), QPointF(place.bottomRight().toPoint()));
    return toView * QTransform::fromTranslate(-place.x(), -place.y())
        * QTransform::fromScale(whole.width() / place.width(), whole.height() / place.height())
        * QTransform::fromTranslate(whole.x(), whole.y());
}

void paintTransformFrame(QPainter& painter, const QTransform& toView, int dashPhase)
{
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(0.5, -0.5); // to the middle of a pixel: upright lines are crisp
    const QTransform place = onPoints(toView);
    paintOutline(painter, place, dashPhase);
    const QPainterPath path = handles(place, painter.clipBoundingRect());
    painter.strokePath(path, QPen(shade, 4, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
    painter.strokePath(path, QPen(Qt::white, 2, Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin));
    painter.restore();
}
