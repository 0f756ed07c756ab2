#include "tools/crop/cropOverlay.h"

#include <QPainter>

static constexpr QColor surroundColor(0, 0, 0, 133);
static constexpr QColor lineColor(255, 255, 255, 191), lineShadowColor(0, 0, 0, 128);
static constexpr QColor gridColor(255, 255, 255, 107), gridShadowColor(0, 0, 0, 64);

namespace {

// A line one point wide, and its shadow beside it.
struct Line {
    QRectF place;
    QPointF shadow;
};

} // namespace

static Line upright(double x, QRectF frame, double shadow = 1)
{
    return {{x, frame.top(), 1, frame.height()}, {shadow, 0}};
}

static Line level(double y, QRectF frame, double shadow = -1)
{
    return {{frame.left(), y, frame.width(), 1}, {0, shadow}};
}

// ---- the frame

// The shadows lie inside.
static std::array<Line, 4> linesOfFrame(QRectF frame)
{
    return {upright(frame.left(), frame, 1), upright(frame.right() - 1, frame, -1),
        level(frame.top(), frame, 1), level(frame.bottom() - 1, frame, -1)};
}

std::array<QRectF, 4> stripsOfCropFrame(QRectF frame)
{
    std::array<QRectF, 4> strips;
    std::ranges::transform(linesOfFrame(frame), strips.begin(),
        [](const Line& line) { return line.place | line.place.translated(line.shadow); });
    return strips;
}

static void paintDashes(QPainter& painter, const Line& line, int phase)
{
    QPen pen(lineColor, 1, Qt::CustomDashLine, Qt::FlatCap);
    pen.setDashPattern({3, 3});
    pen.setDashOffset(phase % 6);
    const QRectF& place = line.place;
    const QLineF middle = place.width() > place.height()
        ? QLineF(place.left(), place.center().y(), place.right(), place.center().y())
        : QLineF(place.center().x(), place.top(), place.center().x(), place.bottom());
    painter.setPen(pen);
    painter.drawLine(middle);
    pen.setColor(lineShadowColor);
    painter.setPen(pen);
    painter.drawLine(middle.translated(line.shadow));
}

// ---- inside of it

static void paintGrid(QPainter& painter, const std::vector<Line>& lines)
{
    for (const auto& [place, shadow] : lines) {
        painter.fillRect(place, gridColor);
        painter.fillRect(place.translated(shadow), gridShadowColor);
    }
}

static std::vector<Line> guides(QRectF frame, quint64 type)
{
    const double first = type == 1 ? 3 / 8. : 1 / 3.;
    std::vector<Line> lines;
    for (const double share : {first, 1 - first}) {
        lines.push_back(upright(std::round(frame.left() + share * frame.width()), frame));
        lines.push_back(level(std::round(frame.top() + share * frame.height()), frame));
    }
    return lines;
}

// To compare with what should be level or upright while the photograph turns.
static std::vector<Line> narrowGrid(QRectF frame)
{
    constexpr double spacing = 40;
    const QPointF center(std::round(frame.center().x()), std::round(frame.center().y()));
    std::vector<Line> lines;
    for (double way = spacing / 2; way < frame.width() / 2; way += spacing)
        for (const double x : {center.x() - way, center.x() + way})
            lines.push_back(upright(x, frame));
    for (double way = spacing / 2; way < frame.height() / 2; way += spacing)
        for (const double y : {center.y() - way, center.y() + way})
            lines.push_back(level(y, frame));
    return lines;
}

// ---- handles

static double lengthOfHandle(double side)
{
    return std::clamp(std::floor((side - 20) / 4), 6., 16.);
}

// At both ends and in the middle of a side, two points thick and outside of the frame.
static void paintHandles(QPainter& painter, QRectF frame)
{
    constexpr double thickness = 2;
    const QRectF outer = frame.adjusted(-thickness, -thickness, thickness, thickness);
    const double width = lengthOfHandle(frame.width()), height = lengthOfHandle(frame.height());
    for (const double y : {outer.top(), outer.bottom() - thickness}) {
        painter.fillRect(QRectF(outer.left(), y, width + thickness, thickness), Qt::white);
        painter.fillRect(
            QRectF(std::round(frame.center().x()) - width, y, 2 * width, thickness), Qt::white);
        painter.fillRect(
            QRectF(outer.right() - width - thickness, y, width + thickness, thickness), Qt::white);
    }
    for (const double x : {outer.left(), outer.right() - thickness}) {
        painter.fillRect(QRectF(x, outer.top(), thickness, height + thickness), Qt::white);
        painter.fillRect(
            QRectF(x, std::round(frame.center().y()) - height, thickness, 2 * height), Qt::white);
        painter.fillRect(
            QRectF(x, outer.bottom() - height - thickness, thickness, height + thickness),
            Qt::white);
    }
}

void paintCropFrame(
    QPainter& painter, QRectF view, QRectF frame, const HWNCropDescription& crop, int dashPhase)
{
    for (const QRectF& place :
        {QRectF(view.left(), view.top(), view.width(), frame.top() - view.top()),
            QRectF(view.left(), frame.bottom(), view.width(), view.bottom() - frame.bottom()),
            QRectF(view.left(), frame.top(), frame.left() - view.left(), frame.height()),
            QRectF(frame.right(), frame.top(), view.right() - frame.right(), frame.height())})
        painter.fillRect(place, surroundColor);

    paintGrid(
        painter, crop.isAdjustingRotation() ? narrowGrid(frame) : guides(frame, crop.guidesType()));
    for (const Line& line : linesOfFrame(frame))
        paintDashes(painter, line, dashPhase);
    paintHandles(painter, frame);
}
