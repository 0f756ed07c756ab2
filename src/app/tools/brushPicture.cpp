#include "tools/brushPicture.h"

#include "tools/KXBaseSettings.h"

#include <QPainter>

QIcon brushPicture(double radius, double softness, double opacity, const QColor& color)
{
    constexpr int side = 100; // pixels, enough for every button and screen
    const double edge = radius / KXBaseSettings::sizeValues.max * 0.8 + 0.2;
    const double core = (edge - 0.1) * (1 - softness / KXBaseSettings::softnessValues.max);

    QColor paint = color, nothing = color;
    paint.setAlphaF(float(opacity / KXBaseSettings::opacityValues.max));
    nothing.setAlpha(0);
    QRadialGradient dab(side / 2., side / 2., side / 2.);
    dab.setStops({{0, paint}, {core, paint}, {edge, nothing}, {1, nothing}});

    QPixmap picture(side, side);
    picture.fill(Qt::transparent);
    QPainter(&picture).fillRect(picture.rect(), dab);
    return picture;
}
