#include "views/KXAbstractBackgroundView.h"

#include "theme/painting.h"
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

void KXAbstractBackgroundView::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    paintShape(painter, rect(), m_cornerRadius, m_backgroundColor);
    if (!m_backgroundImage.isNull()) {
        QPainterPath shape;
        shape.addRoundedRect(rect(), m_cornerRadius, m_cornerRadius);
        painter.setClipPath(shape);
        m_backgroundImage.paint(&painter, rect());
        painter.setClipping(false);
    }
    if (m_borderWidth > 0)
        paintShape(painter, rect(), m_cornerRadius, {}, m_borderColor, m_borderWidth);
}
