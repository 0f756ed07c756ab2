#include "canvas/OverlayLabel.h"

#include "theme/painting.h"
#include "theme/theme.h"

#include <QPainter>

OverlayLabel::OverlayLabel(const QString& text, QWidget* parent)
    : QLabel(text, parent)
{
    setTextFormat(Qt::PlainText);
    setFont(kitFont(12, QFont::Medium));
    setContentsMargins(10, 5, 10, 5);
    setAttribute(Qt::WA_TransparentForMouseEvents);
    QPalette colors = palette();
    colors.setColor(QPalette::WindowText, theme().text);
    setPalette(colors);
}

void OverlayLabel::paintEvent(QPaintEvent* event)
{
    QColor ground = theme().window;
    ground.setAlphaF(0.8f);
    QPainter painter(this);
    paintShape(painter, rect(), height() / 2.0, ground);
    painter.end();
    QLabel::paintEvent(event);
}
