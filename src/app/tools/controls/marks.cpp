#include "tools/controls/marks.h"

#include <QPainter>

static const QColor shade(0, 0, 0, 90);

void paintLine(QPainter& painter, const QPainterPath& line, double opacity)
{
    painter.setOpacity(opacity); // for the shade too, else faint lines look strong on a bright sky
    painter.strokePath(line, QPen(shade, 3));
    painter.strokePath(line, QPen(Qt::white, 1));
    painter.setOpacity(1);
}

void paintHandle(QPainter& painter, QPointF place)
{
    painter.setPen(QPen(shade, 1));
    painter.setBrush(Qt::white);
    painter.drawEllipse(place, 3.5, 3.5);
}

void paintCenterMark(QPainter& painter, QPointF center)
{
    QPainterPath ring;
    ring.addEllipse(center, centerMarkRadius - 1.5, centerMarkRadius - 1.5);
    painter.strokePath(ring, QPen(shade, 3.5));
    painter.strokePath(ring, QPen(Qt::white, 1.5));
    paintHandle(painter, center);
}
