#include "presets/PictureTile.h"

#include "theme/painting.h"
#include "theme/theme.h"

#include <QPainter>
#include <QPainterPath>

static constexpr int nameHeight = 24, pictogramSide = 32;

PictureTile::PictureTile() { setAttribute(Qt::WA_Hover); }

void PictureTile::setPicture(const QImage& picture)
{
    m_picture = picture;
    update();
}

void PictureTile::setPictogram(const QIcon& pictogram)
{
    m_pictogram = pictogram;
    update();
}

void PictureTile::setName(const QString& name, const QColor& color)
{
    m_name = name;
    m_nameColor = color;
    setAccessibleName(name);
    setToolTip(fontMetrics().horizontalAdvance(name) > width() ? name : QString());
    update();
}

void PictureTile::setSelected(bool isSelected)
{
    m_isSelected = isSelected;
    update();
}

static void paintFilling(QPainter& painter, const QImage& picture, const QRectF& rect)
{
    QRectF part(QPointF(), rect.size().scaled(picture.size(), Qt::KeepAspectRatio));
    part.moveCenter(QRectF(picture.rect()).center());
    painter.drawImage(rect, picture, part);
}

// Under names and sliders, so that they can be read on every picture.
static void paintShade(QPainter& painter, const QRectF& rect)
{
    QLinearGradient shade(rect.topLeft(), rect.bottomLeft());
    shade.setColorAt(0, QColor(0, 0, 0, 0));
    shade.setColorAt(0.6, QColor(0, 0, 0, 150));
    shade.setColorAt(1, QColor(0, 0, 0, 190));
    painter.fillRect(rect, shade);
}

void PictureTile::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    const QRectF all = rect();
    const double radius = theme().cornerRadius;
    QPainterPath shape;
    shape.addRoundedRect(all, radius, radius);
    painter.setClipPath(shape);
    painter.fillRect(all, theme().raised);
    if (!m_picture.isNull())
        paintFilling(painter, m_picture, all);

    const int heightOfTexts = nameHeight + heightBelowName();
    QRectF place(0, 0, pictogramSide, pictogramSide);
    place.moveCenter({all.center().x(), (all.height() - heightOfTexts) / 2});
    if (!m_pictogram.isNull())
        paintIcon(painter, m_pictogram, place, theme().secondaryText);
    else
        paintShade(painter, all.adjusted(0, all.height() - heightOfTexts - 16, 0, 0));

    painter.setFont(kitFont(11, QFont::Medium));
    painter.setPen(m_nameColor);
    const QRectF text(8, all.height() - heightOfTexts, all.width() - 16, nameHeight);
    painter.drawText(text, Qt::AlignLeft | Qt::AlignVCenter,
        painter.fontMetrics().elidedText(m_name, Qt::ElideRight, int(text.width())));

    painter.setClipping(false);
    if (m_isSelected)
        paintShape(painter, all, radius, {}, theme().accent, 2);
    else if (underMouse())
        paintShape(painter, all, radius, {}, theme().secondaryText);
}
