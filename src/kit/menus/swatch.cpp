/*
 * Draws color swatches as an icon engine, so a swatch is painted for the size asked for instead of
 * being scaled from a stored picture. Both swatchIcon() calls end in one Swatch, which belongs to
 * the QIcon it is given to. QIcon calls paint() or pixmap(), and the latter goes through paint()
 * too, so both look alike.
 */
#include "menus/swatch.h"

#include "theme/painting.h"
#include "theme/theme.h"

#include <QIconEngine>
#include <QPainter>
#include <QPainterPath>

namespace {

class Swatch : public QIconEngine {
public:
    Swatch(const QColor& topColor, const QColor& bottomColor)
        : m_topColor(topColor)
        , m_bottomColor(bottomColor)
    {
    }
    QIconEngine* clone() const override { return new Swatch(m_topColor, m_bottomColor); }
    void paint(QPainter* painter, const QRect& rect, QIcon::Mode, QIcon::State) override
    {
        // Follows the shorter side, so the corners keep their look at every size: a 20 by 16
        // rectangle gets a radius of 2.4.
        const double radius = 0.15 * std::min(rect.width(), rect.height());
        if (m_topColor.isValid()) {
            QLinearGradient colors(rect.topLeft(), rect.bottomLeft());
            colors.setColorAt(0, m_topColor);
            colors.setColorAt(1, m_bottomColor);
            QPainterPath shape;
            shape.addRoundedRect(onPixels(*painter, rect), radius, radius);
            painter->setRenderHint(QPainter::Antialiasing);
            painter->fillPath(shape, colors);
        }
        // The border keeps a swatch apart from a menu of its color.
        paintShape(*painter, rect, radius, {}, theme().disabledText);
    }
    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override
    {
        QPixmap picture(size);
        // A new QPixmap holds undefined pixels, and paint() leaves the corners outside the rounded
        // shape untouched.
        picture.fill(Qt::transparent);
        QPainter painter(&picture);
        paint(&painter, picture.rect(), mode, state);
        return picture;
    }

private:
    QColor m_topColor, m_bottomColor;
};

}

QIcon swatchIcon(const QColor& color) { return swatchIcon(color, color); }

QIcon swatchIcon(const QColor& topColor, const QColor& bottomColor)
{
    return QIcon(new Swatch(topColor, bottomColor));
}
