#include "menus/swatch.h"

#include "theme/painting.h"
#include "theme/theme.h"

#include <QIconEngine>
#include <QPainter>

namespace {

class Swatch : public QIconEngine {
public:
    explicit Swatch(const QColor& color)
        : m_color(color)
    {
    }
    QIconEngine* clone() const override { return new Swatch(m_color); }
    void paint(QPainter* painter, const QRect& rect, QIcon::Mode, QIcon::State) override
    {
        // The border keeps a swatch apart from a menu of its color.
        paintShape(*painter, rect, rect.width() * 0.15, m_color, theme().disabledText);
    }
    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override
    {
        QPixmap picture(size);
        picture.fill(Qt::transparent);
        QPainter painter(&picture);
        paint(&painter, picture.rect(), mode, state);
        return picture;
    }

private:
    QColor m_color;
};

}

QIcon swatchIcon(const QColor& color) { return QIcon(new Swatch(color)); }
