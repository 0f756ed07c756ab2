#include "theme/painting.h"

#include "theme/theme.h"

#include <QIcon>
#include <QPainter>
#include <QPainterPath>
#include <QWidget>

QRectF onPixels(const QPainter& painter, const QRectF& rect)
{
    const QTransform toScreen = painter.deviceTransform();
    const QRectF pixels = toScreen.mapRect(rect);
    const QPointF first(std::round(pixels.left()), std::round(pixels.top()));
    const QPointF last(std::round(pixels.right()), std::round(pixels.bottom()));
    return toScreen.inverted().mapRect(QRectF(first, last));
}

void paintShape(QPainter& painter, const QRectF& rect, double radius, const QColor& fill,
    const QColor& border, double borderWidth)
{
    const QRectF outside = onPixels(painter, rect);
    const double inset = onPixels(painter, {outside.topLeft(), QSizeF(borderWidth, 1)}).width();
    const QRectF inside = outside.adjusted(inset, inset, -inset, -inset);

    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    if (fill.isValid()) {
        painter.setBrush(fill);
        painter.drawRoundedRect(outside, radius, radius);
    }
    if (border.isValid() && inset > 0) {
        QPainterPath frame;
        frame.addRoundedRect(outside, radius, radius);
        const double insideRadius = std::max(0.0, radius - inset);
        frame.addRoundedRect(inside, insideRadius, insideRadius);
        painter.fillPath(frame, border);
    }
    painter.restore();
}

void paintEdge(QPainter& painter, const QRectF& rect, Qt::Edge edge, const QColor& color)
{
    QRectF line = onPixels(painter, rect);
    const double thickness = onPixels(painter, {line.topLeft(), QSizeF(1, 1)}).width();
    if (edge == Qt::TopEdge)
        line.setHeight(thickness);
    else if (edge == Qt::BottomEdge)
        line.setTop(line.bottom() - thickness);
    else if (edge == Qt::LeftEdge)
        line.setWidth(thickness);
    else
        line.setLeft(line.right() - thickness);
    painter.fillRect(line, color);
}

bool showsFocus(const QWidget* view)
{
    return view->hasFocus() && view->window()->testAttribute(Qt::WA_KeyboardFocusChange);
}

void paintFocus(QPainter& painter, const QRectF& rect, double radius)
{
    paintShape(painter, rect, radius, {}, theme().accent, 1.5);
}

void paintFocusOnAccent(QPainter& painter, const QRectF& rect, double radius)
{
    paintShape(painter, rect.adjusted(2, 2, -2, -2), radius - 1, {}, theme().accentText, 1.5);
}

static void strokeSign(QPainter& painter, const QRectF& square, const QPolygonF& sign, double angle,
    double thickness, const QColor& color)
{
    const double side = std::min(square.width(), square.height());
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(square.center());
    painter.rotate(angle);
    painter.scale(side, side); // the sign lies between -0.5 and 0.5
    painter.setPen(QPen(color, thickness / side, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPolyline(sign);
    painter.restore();
}

void paintChevron(QPainter& painter, const QRectF& square, Qt::ArrowType direction, QColor color)
{
    const double angle = direction == Qt::UpArrow ? 180
        : direction == Qt::LeftArrow              ? 90
        : direction == Qt::RightArrow             ? -90
                                                  : 0;
    strokeSign(painter, square, {{-0.28, -0.14}, {0, 0.14}, {0.28, -0.14}}, angle, 1.5, color);
}

void paintCheckMark(QPainter& painter, const QRectF& square, const QColor& color)
{
    strokeSign(painter, square, {{-0.27, 0.02}, {-0.08, 0.21}, {0.28, -0.2}}, 0, 1.8, color);
}

// An icon theme has a drawing for each size. Asked for one in between, it gives that of a larger
// size, with thin lines and sometimes another motif.
static QPixmap pictureOfIcon(const QIcon& icon, const QSize& size, double ratio)
{
    const double wholeRatio = std::ceil(ratio);
    const QPixmap picture = icon.pixmap(size, wholeRatio);
    if (picture.isNull() || ratio == wholeRatio)
        return picture;
    const QSize pixels = (QSizeF(picture.size()) * ratio / wholeRatio).toSize();
    QPixmap fitting = picture.scaled(pixels, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    fitting.setDevicePixelRatio(ratio);
    return fitting;
}

void paintIcon(QPainter& painter, const QIcon& icon, const QRectF& square, QColor color)
{
    const QRectF place = onPixels(painter, square);
    const double ratio = painter.device()->devicePixelRatioF();
    QPixmap picture = pictureOfIcon(icon, place.size().toSize(), ratio);
    if (color.isValid() && !picture.isNull()) {
        QPainter tint(&picture);
        tint.setCompositionMode(QPainter::CompositionMode_SourceIn);
        tint.fillRect(picture.rect(), color);
    }
    const QSizeF size = picture.deviceIndependentSize();
    const QPointF corner = place.center() - QPointF(size.width(), size.height()) / 2;
    painter.drawPixmap(onPixels(painter, {corner, size}).topLeft(), picture);
}
