/*
 * Paints the panel of a popover on a widget that is larger than the panel, to have room for arrow
 * and shadow. setPlace() takes a place in the parent's points, fits the widget around it and keeps
 * the place in its own points. paintEvent() then draws the shadow first and body and arrow as one
 * outline over it, so the border runs around both without a line between them.
 */
#include "popovers/PopoverBackdrop.h"

#include "theme/painting.h"
#include "theme/uiProperties.h"

#include <QPainter>

// Runs once, as the settings are constant afterwards: an open popover keeps the color it started
// with.
static KXSuperMenuSettings completed(KXSuperMenuSettings settings)
{
    if (!settings.color.isValid())
        settings.color
            = uiPropertiesColorForKey("KXSuperMenuApplicationStyleBackgroundColorWithoutBlurKey");
    settings.color.setAlpha(255); // the picture behind would disturb the texts
    return settings;
}

PopoverBackdrop::PopoverBackdrop(QWidget* parent, const KXSuperMenuSettings& settings)
    : QWidget(parent)
    , m_settings(completed(settings))
{
    setAttribute(Qt::WA_TransparentForMouseEvents);
}

// The shadow reaches three times its blur, plus its shift. With a shift of 0 and 2 and a blur of 5
// that makes 17 points on each side; less would cut the shadow off.
static QMargins roomForShadow(const std::array<double, 4>& shadow)
{
    const int reach = int(std::ceil(3 * shadow[2] + std::max(abs(shadow[0]), abs(shadow[1]))));
    return {reach, reach, reach, reach};
}

void PopoverBackdrop::setPlace(const PopoverPlace& place)
{
    const QRect all = place.body | QRect(place.arrowTip, QSize(1, 1));
    setGeometry(all.marginsAdded(roomForShadow(m_settings.shadowSettings)));
    // Needs setGeometry() before it, since pos() has to be the new corner of this widget.
    m_place = {place.body.translated(-pos()), place.arrowEdge, place.arrowTip - pos()};
    update();
}

// Standing on the line y = 0 around x = 0, its foot a little below.
static QPainterPath arrow(QSizeF size)
{
    const double side = size.width() / 2, height = size.height();
    // The foot overlaps the body by one point, so united() melts the two into one outline.
    QPainterPath path({-side, 1});
    path.lineTo(-side, 0);
    path.cubicTo({-side / 2, 0}, {-side / 4, -height}, {0, -height});
    path.cubicTo({side / 4, -height}, {side / 2, 0}, {side, 0});
    path.lineTo(side, 1);
    path.closeSubpath();
    return path;
}

QPainterPath PopoverBackdrop::shape(const QRectF& body) const
{
    // The arrow is drawn pointing up and turned clockwise by the angle: 90 makes it point right,
    // 180 down. It stands on the given body's edge, which paintEvent() has moved in by half the
    // border.
    const auto [place, angle] = [&]() -> std::pair<QPointF, double> {
        const QPointF tip = m_place.arrowTip;
        switch (m_place.arrowEdge) {
        case Qt::RightEdge:
            return {{body.right(), tip.y()}, 90};
        case Qt::BottomEdge:
            return {{tip.x(), body.bottom()}, 180};
        case Qt::LeftEdge:
            return {{body.left(), tip.y()}, -90};
        default:
            return {{tip.x(), body.top()}, 0};
        }
    }();
    QPainterPath path;
    path.addRoundedRect(body, m_settings.cornerRadius, m_settings.cornerRadius);
    const QTransform toEdge = QTransform::fromTranslate(place.x(), place.y()).rotate(angle);
    return path.united(toEdge.map(arrow(m_settings.arrowSize)));
}

// Larger and larger panels, each a little darkness, add up to a soft edge.
void PopoverBackdrop::paintShadow(QPainter& painter, const QRectF& body) const
{
    const auto [x, up, blur, alpha] = m_settings.shadowSettings;
    const int steps = int(std::ceil(3 * blur)), radius = m_settings.cornerRadius;
    // Smaller than the body by the corner radius on each side, so the shadow still shows behind
    // the rounded corners.
    const QRect hidden = m_place.body.marginsRemoved({radius, radius, radius, radius});
    painter.save();
    painter.setClipRegion(QRegion(rect()) - hidden); // the body hides most of the shadow
    // The second value counts upwards while y grows downwards, hence the minus.
    painter.translate(x, -up);
    painter.setPen(Qt::NoPen);
    for (int step = 1; step <= steps; ++step) {
        const int more = steps - step;
        // The widest panel comes first and is the faintest. With 10 steps and an alpha of 0.3 the
        // panels go from 0.006 to 0.06, and their sum is 0.33, a little less once they are
        // blended.
        painter.setBrush(QColor::fromRgbF(0, 0, 0, float(2 * alpha * step / steps / steps)));
        painter.drawRoundedRect(
            body.adjusted(-more, -more, more, more), radius + more, radius + more);
    }
    painter.restore();
}

void PopoverBackdrop::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const QRectF body = onPixels(painter, m_place.body);
    paintShadow(painter, body);

    // The border lies inside, its middle half its width from the edge.
    const QRectF borderSquare(body.topLeft(), QSizeF(m_settings.borderWidth, 1));
    const double border = onPixels(painter, borderSquare).width(), half = border / 2;
    painter.setPen(border > 0 ? QPen(m_settings.borderColor, border) : QPen(Qt::NoPen));
    painter.setBrush(m_settings.color);
    painter.drawPath(shape(body.adjusted(half, half, -half, -half)));
}
