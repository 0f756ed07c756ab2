#include "canvas/KXGridView.h"

#include "theme/painting.h"

#include <QPainter>

static constexpr double kStep = 40;

KXGridView::KXGridView(QWidget* parent)
    : QWidget(parent)
{
    setAttribute(Qt::WA_TransparentForMouseEvents);
}

// Light and dark side by side, so that it shows on every picture.
static void paintLine(QPainter& painter, const QRectF& line, QPointF toDarkOne)
{
    painter.fillRect(onPixels(painter, line), QColor::fromRgbF(1, 1, 1, 0.42f));
    painter.fillRect(
        onPixels(painter, line.translated(toDarkOne)), QColor::fromRgbF(0, 0, 0, 0.25f));
}

void KXGridView::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    for (double y = std::fmod(height() / 2.0, kStep); y < height(); y += kStep)
        paintLine(painter, QRectF(0, y, width(), 1), {0, 1});
    for (double x = std::fmod(width() / 2.0, kStep); x < width(); x += kStep)
        paintLine(painter, QRectF(x, 0, 1, height()), {1, 0});
}
