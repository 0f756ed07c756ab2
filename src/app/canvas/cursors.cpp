/*
 * Paints the cursors of the canvas into pixmaps and wraps them as QCursors. Brush cursors are
 * drawn ring by ring for the given diameter, and the others are named pictures of
 * kCursorPictureSide points, turned by an angle. Both ways go through paintedPixmap(), whose
 * painter works in points, and end in cursorWithPixmap(). No function here keeps a pixmap, so a
 * new call makes a new cursor.
 */
#include "canvas/cursors.h"

#include "canvas/cursorPictures.h"

#include <QPainter>
#include <QPainterPath>

// Crisp at every device pixel ratio.
static void paintMark(QPainter& painter, double diameter, bool isPlus)
{
    const double ratio = painter.device()->devicePixelRatioF();
    // One dot is a whole number of device pixels: at a ratio of 1.5, round gives 2 pixels, or 1.33
    // points. The center is cut to the same pixel grid, so that no edge of the mark gets blurred.
    const double dot = std::round(ratio) / ratio;
    const double center = std::floor(diameter / 2 * ratio) / ratio;
    const auto paint = [&](double reach, double thickness, const QColor& color) {
        const QRectF bar(center - reach, center - thickness, 2 * reach + dot, 2 * thickness + dot);
        QPainterPath mark;
        // The two bars cross; the default odd-even rule would leave a hole there.
        mark.setFillRule(Qt::WindingFill);
        mark.addRect(bar);
        if (isPlus)
            mark.addRect({bar.y(), bar.x(), bar.height(), bar.width()});
        painter.fillPath(mark, color);
    };
    // Light below, 7 by 3 dots, then dark, 5 by 1, which leaves a light edge of one dot all round.
    paint(3 * dot, dot, QColor::fromRgbF(1, 1, 1, 0.7f));
    paint(2 * dot, 0, QColor::fromRgbF(0, 0, 0, 0.7f));
}

static void paintRing(QPainter& painter, double diameter, double inset, const QPen& pen)
{
    painter.setPen(pen);
    painter.drawEllipse(QRectF(0, 0, diameter, diameter).adjusted(inset, inset, -inset, -inset));
}

static void paintBrush(
    QPainter& painter, double diameter, double softness, BrushCursorType cursorType)
{
    painter.setBrush(QColor::fromRgbF(1, 1, 1, 0.15f));
    paintRing(painter, diameter, 1, {QColor::fromRgbF(1, 1, 1, 0.7f), 1.5});
    painter.setBrush(Qt::NoBrush);
    paintRing(painter, diameter, 2, {QColor::fromRgbF(0, 0, 0, 0.7f), 1.5});

    if (diameter > 20) {
        if (cursorType == BrushCursorType::AdjustSize)
            paintCursorPicture(painter, "leftright_cursor", {diameter / 2, diameter / 2});
        else if (cursorType != BrushCursorType::Plain)
            paintMark(painter, diameter, cursorType == BrushCursorType::Paint);
    }

    // At softness 100 half the diameter is still hard. A diameter of 100 with softness 50 gives 75
    // and an inset of 13.5; at 2 or less the ellipse would have no width left.
    const double hardDiameter = diameter * (1 - softness / 200);
    if (hardDiameter > 2)
        paintRing(painter, diameter, (diameter - hardDiameter) / 2 + 1,
            {QColor::fromRgbF(0.9739f, 0.3586f, 0.0382f, 0.5f), 1});
}

QCursor brushCursorWithDiameter(double diameter, double softness, BrushCursorType cursorType)
{
    const double shownDiameter = std::max(diameter, 5.0); // a smaller one couldn't be seen
    const bool isAdjusting = cursorType == BrushCursorType::AdjustSize;
    // The adjusting cursor keeps its size while the brush changes; a brush of 100 is then moved by
    // 150 to lie in the middle.
    const double side = isAdjusting ? 400 : shownDiameter;
    return cursorWithPixmap(paintedPixmap({side, side}, [&](QPainter& painter) {
        const double offset = std::round((side - shownDiameter) / 2);
        painter.translate(offset, offset);
        paintBrush(painter, shownDiameter, softness, cursorType);
    }));
}

static QPixmap picture(const QString& name, double rotationInRadians = 0)
{
    return paintedPixmap({kCursorPictureSide, kCursorPictureSide}, [&](QPainter& painter) {
        const double middle = kCursorPictureSide / 2;
        paintCursorPicture(painter, name, {middle, middle}, rotationInRadians);
    });
}

QCursor cursorWithImageName(const QString& name, double rotationInRadians)
{
    return cursorWithPixmap(picture(name, rotationInRadians));
}

QCursor leftRightCursor(double angle) { return cursorWithImageName("leftright_cursor", angle); }

QCursor resizingCursor(double angle)
{
    // The picture appears unturned at an angle of a quarter turn, so that much is taken off.
    return cursorWithImageName("cursor-resize-n", angle - M_PI_2);
}

QCursor rescalingCursor(double angle)
{
    return cursorWithImageName("cursor-rescale", angle + M_PI_2);
}

QCursor rotationCursor(double angle) { return cursorWithImageName("gr_rotate_icon", angle); }

QCursor rotationTopCursor() { return cursorWithImageName("cursor-rotate-top"); }
QCursor rotationRightTopCursor() { return cursorWithImageName("cursor-rotate-top-right"); }
QCursor rotationLeftTopCursor() { return cursorWithImageName("cursor-rotate-top-left"); }
QCursor rotationLeftCursor() { return cursorWithImageName("cursor-rotate-left"); }
QCursor rotationLeftBottomCursor() { return cursorWithImageName("cursor-rotate-bottom-left"); }
QCursor rotationBottomCursor() { return cursorWithImageName("cursor-rotate-bottom"); }
QCursor rotationRightBottomCursor() { return cursorWithImageName("cursor-rotate-bottom-right"); }
QCursor rotationRightCursor() { return cursorWithImageName("cursor-rotate-right"); }

QCursor polygonalCursor() { return cursorWithImageName("poly_lasso_cursor"); }
QCursor pickerCursor() { return cursorWithPixmap(picture("picker_cursor"), {2, 20}); }
