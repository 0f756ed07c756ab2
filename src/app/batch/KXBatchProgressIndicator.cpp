#include "batch/KXBatchProgressIndicator.h"

#include "theme/painting.h"
#include "theme/theme.h"

#include <QPainter>
#include <QPainterPath>

KXBatchProgressIndicator::KXBatchProgressIndicator(QWidget* parent)
    : QProgressBar(parent)
    , m_fillColor(theme().accent)
{
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    setRange(0, 0);
    setValue(0);
}

void KXBatchProgressIndicator::setCurrentValue(int value)
{
    setValue(std::clamp(value, minimum(), std::max(minimum(), maximum())));
}

void KXBatchProgressIndicator::setFillColor(const QColor& color)
{
    m_fillColor = color;
    update();
}

void KXBatchProgressIndicator::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    const QRectF track = rect();
    const double radius = track.height() / 2;
    paintShape(painter, track, radius, theme().field, theme().line);
    if (maximum() <= minimum() || value() <= minimum())
        return;

    const double part = double(value() - minimum()) / (maximum() - minimum());
    const QRectF fill(track.topLeft(), QSizeF(part * track.width(), track.height()));
    QPainterPath rounded;
    rounded.addRoundedRect(track, radius, radius); // a short fill would stand out at the corners
    painter.setClipPath(rounded);
    paintShape(painter, fill, std::min(radius, fill.width() / 2), m_fillColor);
}
