#include "canvas/cursorPictures.h"

#include "canvas/cursors.h"

#include <QGuiApplication>
#include <QPainterPath>

// Shapes lie around the middle of their picture, in points with y down.

static QPainterPath line(const QPainterPath& course, double width)
{
    QPainterPathStroker stroker;
    stroker.setWidth(width);
    stroker.setCapStyle(Qt::FlatCap);
    stroker.setJoinStyle(Qt::MiterJoin);
    return stroker.createStroke(course);
}

static QPainterPath line(QPointF from, QPointF to, double width = 2)
{
    QPainterPath course(from);
    course.lineTo(to);
    return line(course, width);
}

static QPainterPath turned(const QPainterPath& shape, double degrees) // counterclockwise
{
    return QTransform().rotate(-degrees).map(shape);
}

static QPainterPath arrowHead(QPointF tip, double degrees) // to the right at first
{
    QPainterPath head;
    head.addPolygon(QPolygonF{{{0, 0}, {-6, -4.5}, {-6, 4.5}, {0, 0}}});
    return turned(head, degrees).translated(tip);
}

static QPainterPath leftRight()
{
    return line({-6, 0}, {6, 0}) | arrowHead({11, 0}, 0) | arrowHead({-11, 0}, 180);
}

static QPainterPath upDown() { return turned(leftRight(), 90); }

// Away from a line and towards it.
static QPainterPath rescale()
{
    return arrowHead({0, -10.5}, 90) | line({-5.5, 0}, {5.5, 0}) | arrowHead({0, 10.5}, -90);
}

// Around a center at the bottom left.
static QPainterPath rotation()
{
    const QPointF center(-6, 6);
    const double radius = 11;
    const QRectF circle(center.x() - radius, center.y() - radius, 2 * radius, 2 * radius);
    QPainterPath arc;
    arc.arcMoveTo(circle, 10);
    arc.arcTo(circle, 10, 70);
    return line(arc, 2) | arrowHead(center + QPointF(radius, 4), -90)
        | arrowHead(center + QPointF(-4, -radius), 180);
}

static QPainterPath cross(double gap)
{
    QPainterPath arms;
    for (const double degrees : {0, 90, 180, 270})
        arms |= turned(line({gap, 0}, {11, 0}), degrees);
    return arms;
}

static QPainterPath target()
{
    QPainterPath ring, dot;
    ring.addEllipse(QPointF(), 6, 6);
    dot.addEllipse(QPointF(), 1.3, 1.3);
    return cross(6) | line(ring, 2) | dot;
}

// Its rope ends at the hot spot.
static QPainterPath lasso()
{
    QPainterPath rope;
    rope.addPolygon(QPolygonF{{{0, 0}, {4, -5}, {2, -11}, {9, -13}, {13, -7}, {4, -5}}});
    return line(rope, 1.6);
}

static QPainterPath pipette()
{
    QPainterPath shape; // along a line to the right, from its tip
    shape.addPolygon(QPolygonF{{{0, 0}, {3, -1.8}, {14, -1.8}, {14, 1.8}, {3, 1.8}, {0, 0}}});
    QPainterPath collar, bulb;
    collar.addRoundedRect(13, -4.5, 3, 9, 1, 1);
    bulb.addRoundedRect(15, -2.8, 9, 5.6, 2.8, 2.8);
    const QPointF tip(2.5 - kCursorPictureSide / 2, 20.5 - kCursorPictureSide / 2);
    return turned(shape | collar | bulb, 45).translated(tip);
}

static QPainterPath shapeNamed(const QString& name)
{
    static const QHash<QString, QPainterPath> shapes{
        {"leftright_cursor", leftRight()},
        {"cursor-resize-n", upDown()},
        {"cursor-rescale", rescale()},
        {"gr_rotate_icon", rotation()},
        {"cursor-rotate-top-right", rotation()},
        {"cursor-rotate-top", turned(rotation(), 45)},
        {"cursor-rotate-top-left", turned(rotation(), 90)},
        {"cursor-rotate-left", turned(rotation(), 135)},
        {"cursor-rotate-bottom-left", turned(rotation(), 180)},
        {"cursor-rotate-bottom", turned(rotation(), 225)},
        {"cursor-rotate-bottom-right", turned(rotation(), 270)},
        {"cursor-rotate-right", turned(rotation(), 315)},
        {"img_cursor", cross(3)}, // places the middle of something new
        {"clon_cursor", target()},
        {"poly_lasso_cursor", lasso()},
        {"picker_cursor", pipette()},
    };
    return shapes.value(name);
}

void paintCursorPicture(
    QPainter& painter, const QString& name, QPointF middle, double rotationInRadians)
{
    const QPainterPath shape
        = turned(shapeNamed(name), qRadiansToDegrees(rotationInRadians)).translated(middle);
    painter.strokePath(
        shape, QPen(QColor(0, 0, 0, 210), 2, Qt::SolidLine, Qt::FlatCap, Qt::RoundJoin));
    painter.fillPath(shape, Qt::white);
}

QPixmap paintedPixmap(QSizeF size, const std::function<void(QPainter&)>& paint)
{
    const double ratio = qGuiApp->devicePixelRatio();
    QPixmap pixmap((size * ratio).toSize());
    pixmap.setDevicePixelRatio(ratio);
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    painter.setRenderHint(QPainter::Antialiasing);
    paint(painter);
    return pixmap;
}

// Qt hands the hot spot on as it is: X11 counts it in the pixels of the picture, others in points.
static double hotSpotUnits(const QPixmap& pixmap)
{
    return QGuiApplication::platformName() == "xcb" ? pixmap.devicePixelRatio() : 1;
}

QCursor cursorWithPixmap(const QPixmap& pixmap, QPointF hotSpot)
{
    const QPoint spot = (hotSpot * hotSpotUnits(pixmap)).toPoint();
    return QCursor(pixmap, spot.x(), spot.y());
}

QCursor cursorWithPixmap(const QPixmap& pixmap)
{
    const QSizeF size = pixmap.deviceIndependentSize();
    return cursorWithPixmap(pixmap, {size.width() / 2, size.height() / 2});
}

QRectF placeOfCursor(const QCursor& cursor, QPointF location)
{
    const QPixmap pixmap = cursor.pixmap();
    return {location - QPointF(cursor.hotSpot()) / hotSpotUnits(pixmap),
        pixmap.deviceIndependentSize()};
}
