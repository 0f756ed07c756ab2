#include "views/KXAbstractBackgroundView.h"

#include "views/subviews.h"

#include <QPainter>
#include <QPainterPath>

void KXAbstractBackgroundView::setBackgroundColor(const QColor& color)
{
    m_backgroundColor = color;
    update();
}

void KXAbstractBackgroundView::setBackgroundImage(const QIcon& image)
{
    m_backgroundImage = image;
    update();
}

void KXAbstractBackgroundView::setBorderColor(const QColor& color)
{
    m_borderColor = color;
    update();
}

void KXAbstractBackgroundView::setBorderWidth(double width)
{
    m_borderWidth = width;
    update();
}

void KXAbstractBackgroundView::setCornerRadius(double radius)
{
    m_cornerRadius = radius;
    update();
}

void KXAbstractBackgroundView::setUserInteractionEnabled(bool isEnabled)
{
    ::setUserInteractionEnabled(this, isEnabled);
}

static QPainterPath roundedRect(const QRectF& rect, double radius)
{
    QPainterPath path;
    path.addRoundedRect(rect, radius, radius);
    return path;
}

void KXAbstractBackgroundView::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const QPainterPath shape = roundedRect(rect(), m_cornerRadius);
    if (m_backgroundColor.isValid())
        painter.fillPath(shape, m_backgroundColor);
    if (!m_backgroundImage.isNull()) {
        painter.setClipPath(shape);
        m_backgroundImage.paint(&painter, rect());
        painter.setClipping(false);
    }
    if (m_borderColor.isValid() && m_borderWidth > 0) {
        const double inset = m_borderWidth / 2;
        painter.strokePath(roundedRect(QRectF(rect()).adjusted(inset, inset, -inset, -inset),
                               std::max(0.0, m_cornerRadius - inset)),
            QPen(m_borderColor, m_borderWidth));
    }
}
