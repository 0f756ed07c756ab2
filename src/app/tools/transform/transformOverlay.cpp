#include "tools/transform/transformOverlay.h"

#include <QPainter>
#include <QPainterPath>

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

static QPolygonF outline(const QTransform& toView)
{
    return toView.map(QPolygonF(QRectF(-1, -1, 2, 2)));
}

static void paintOutline(QPainter& painter, const QTransform& toView, int dashPhase)
{
    QPainterPath path;
    path.addPolygon(outline(toView));
    painter.strokePath(path, QPen(shade, 1));
    QPen dashes(Qt::white, 1, Qt::CustomDashLine, Qt::FlatCap);
    dashes.setDashPattern({5, 5});
    dashes.setDashOffset(dashPhase % 10);
    painter.strokePath(path, dashes);
}

// Boxes of short pieces, since the one of a whole slanting side would be nearly all of the view.
std::vector<QRectF> placesOfOutline(const QTransform& toView, QRectF view)
{
    constexpr double width = 3, thinnest = 24; // points
    std::vector<QRectF> places;
    const QPolygonF corners = outline(toView);
    for (int i = 0; i + 1 < corners.size(); ++i) {
        const QPointF from = corners[i], way = corners[i + 1] - from;
        const double slant = std::min(std::abs(way.x()), std::abs(way.y()));
        const int pieces = std::clamp(int(std::ceil(slant / thinnest)), 1, 200);
        for (int piece = 0; piece < pieces; ++piece) {
            const QRectF box
                = QRectF(from + way * piece / pieces, from + way * (piece + 1) / pieces)
                      .normalized()
                      .adjusted(-width, -width, width, width);
            if (box.intersects(view))
                places.push_back(box & view);
        }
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
static QPainterPath handles(const QTransform& toView)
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
    const QPainterPath path = handles(place);
    painter.strokePath(path, QPen(shade, 4, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
    painter.strokePath(path, QPen(Qt::white, 2, Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin));
    painter.restore();
}
