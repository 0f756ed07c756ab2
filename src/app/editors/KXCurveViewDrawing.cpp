#include "editors/KXCurveView.h"

#include "theme/theme.h"

#include <QPainter>

static const int kCurveSide = KXCurveView::curveBounds().width();

void KXCurveView::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.translate(0, height());
    painter.scale(1, -1);
    painter.setOpacity(isEnabled() ? 1 : 0.35);
    drawGrid(painter);
    painter.setRenderHint(QPainter::Antialiasing);
    for (const auto& [curve, color] : additionalCurves) {
        if (!curve.isIdentical())
            drawToneCurve(painter, curve, color);
    }
    drawToneCurve(painter, toneCurve(), curveColor);
    drawKnots(painter);
    drawAdjusters(painter);
}

void KXCurveView::drawGrid(QPainter& painter) const
{
    const QRect area = curveBounds();
    for (int line = 1; line < 4; ++line) {
        const int distance = line * kCurveSide / 4;
        painter.fillRect(area.x() + distance, area.y(), 1, kCurveSide, theme().line);
        painter.fillRect(area.x(), area.y() + distance, kCurveSide, 1, theme().line);
    }
}

void KXCurveView::drawToneCurve(
    QPainter& painter, const KXToneCurve& curve, const QColor& color) const
{
    const QRect area = curveBounds();
    const KXToneCurveTable table = curve.tableWithNumberOfElements((kCurveSide - 1) * 4);
    QPolygonF line;
    for (int i = 0; i < int(table.elements.size()); ++i)
        line << QPointF(
            area.x() + 0.5 + i / 4.0, area.y() + 0.5 + table.elements[i] * (kCurveSide - 1));
    painter.setPen(QPen(color, 1.5));
    painter.drawPolyline(line);
}

void KXCurveView::drawKnots(QPainter& painter) const
{
    painter.setPen(QPen(theme().window, 1.5));
    for (int i = 0; i <= lastKnot(); ++i) {
        const bool isChosen = i == m_activeKnot || isChosenForKeys(i);
        painter.setBrush(isChosen ? theme().accent : curveColor);
        painter.drawEllipse(pointOf(m_knots[i]) + QPointF(0.5, 0.5), 4.5, 4.5);
    }
}

// On a line from black to white.
void KXCurveView::drawAdjusters(QPainter& painter) const
{
    const QPointF black = rectForAdjusterIndex(Black).center();
    const QPointF white = rectForAdjusterIndex(White).center();
    QLinearGradient tones(black, white);
    tones.setColorAt(0, Qt::black);
    tones.setColorAt(1, Qt::white);
    painter.fillRect(QRectF(black - QPointF(0, 1), white + QPointF(0, 1)), tones);

    for (const auto& [index, color] :
        {std::pair(Black, Qt::black), {Gray, Qt::gray}, {White, Qt::white}}) {
        const QRectF place = rectForAdjusterIndex(index).adjusted(0.5, 0.5, -0.5, -0.5);
        const double shoulder = place.top() + place.height() * 0.6;
        const bool isChosen = index == Gray && isChosenForKeys(kGrayPoint);
        painter.setPen(QPen(isChosen ? theme().accent : theme().secondaryText, 1));
        painter.setBrush(color);
        painter.drawPolygon(QPolygonF({place.topLeft(), place.topRight(), {place.right(), shoulder},
            {place.center().x(), place.bottom()}, {place.left(), shoulder}}));
    }
}
