#include "batch/PicturePreview.h"

#include "theme/painting.h"
#include "theme/theme.h"

#include <QPainter>
#include <QPainterPath>

PicturePreview::PicturePreview(Fit fit, QWidget* parent)
    : QLabel(parent)
    , m_fit(fit)
{
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void PicturePreview::paintEvent(QPaintEvent*)
{
    const QPixmap picture = pixmap();
    if (picture.isNull())
        return;

    const auto mode = m_fit == Fit::Inside ? Qt::KeepAspectRatio : Qt::KeepAspectRatioByExpanding;
    QRectF place({}, picture.deviceIndependentSize().scaled(size(), mode));
    place.moveCenter(QRectF(rect()).center());

    QPainter painter(this);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    QPainterPath shape;
    const double radius = theme().cornerRadius;
    shape.addRoundedRect(onPixels(painter, place & QRectF(rect())), radius, radius);
    painter.setClipPath(shape);
    painter.drawPixmap(place, picture, picture.rect());
}
