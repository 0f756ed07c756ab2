/*
 * Paints a panel in layers, from back to front: color or pattern, picture, shade over the picture,
 * selection frame. The setters only store a value and ask for a repaint; paintEvent puts
 * everything together, with placeOfImage working out where the picture goes. A second class paints
 * only four overlapping shades, one from each edge.
 */
#include "views/KXBackgroundView.h"

#include "resources/pictures.h"
#include "theme/painting.h"
#include "theme/theme.h"

#include <QMouseEvent>
#include <QPainter>
#include <QWindow>

void KXBackgroundView::setBackgroundColor(const QColor& color)
{
    m_backgroundColor = color;
    update();
}

void KXBackgroundView::setPatternImageName(const QString& name)
{
    m_patternImageName = name;
    update();
}

void KXBackgroundView::setBackgroundImage(const QPixmap& image)
{
    m_backgroundImage = image;
    update();
}

void KXBackgroundView::setBackgroundImageName(const QString& name)
{
    m_backgroundImageName = name;
    update();
}

void KXBackgroundView::setContentMode(ContentMode mode)
{
    m_contentMode = mode;
    update();
}

// Takes the first size the icon offers, or 64 by 64 if it names none, at the pixel ratio of the
// view's screen, so that the result is sharp there.
static QPixmap pictureNamed(const QString& name, const QWidget* view)
{
    const QIcon icon = properImageNamed(name);
    const QList<QSize> sizes = icon.availableSizes(); // none: drawn at any size
    return icon.pixmap(sizes.value(0, QSize(64, 64)), view->devicePixelRatioF());
}

QRectF KXBackgroundView::placeOfImage() const
{
    const QSizeF size = m_backgroundImage.deviceIndependentSize();
    const auto mode = m_contentMode == Fit ? Qt::KeepAspectRatio
        : m_contentMode == Fill            ? Qt::KeepAspectRatioByExpanding
                                           : Qt::IgnoreAspectRatio;
    // A picture of 200 x 100 in a view of 100 x 100 becomes 100 x 50 at (0, 25) with Fit, 200 x
    // 100 at (-50, 0) with Fill, where the widget clips the rest, and 100 x 100 with Stretch. The
    // corner is rounded to whole points.
    const QSizeF target = size.scaled(QWidget::size(), mode);
    return {std::round((width() - target.width()) / 2),
        std::round((height() - target.height()) / 2), target.width(), target.height()};
}

void KXBackgroundView::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    // A valid color wins over the pattern; an invalid one lets the pattern show again.
    if (m_backgroundColor.isValid())
        painter.fillRect(rect(), m_backgroundColor);
    else if (!m_patternImageName.isEmpty())
        painter.drawTiledPixmap(rect(), pictureNamed(m_patternImageName, this));

    if (m_backgroundImage.isNull() && !m_backgroundImageName.isEmpty())
        m_backgroundImage = pictureNamed(m_backgroundImageName, this);
    if (!m_backgroundImage.isNull())
        paintImage(painter);
    if (drawsSelectionFrame)
        paintShape(painter, rect(), 0, {}, theme().accent);
}

void KXBackgroundView::paintImage(QPainter& painter)
{
    const QRectF place = placeOfImage();
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawPixmap(place, m_backgroundImage, m_backgroundImage.rect());
    if (applyGradient) {
        // Runs from the bottom up, from about 65 % black (166 of 255) to nothing. It covers the
        // picture's place, so the bars that Fit leaves free stay as they are.
        QLinearGradient darkness(place.bottomLeft(), place.topLeft());
        darkness.setStops({{0, QColor(0, 0, 0, 166)}, {1, Qt::transparent}});
        painter.fillRect(place, darkness);
    }
}

void KXBackgroundView::mousePressEvent(QMouseEvent* event)
{
    // The window system takes over the drag from here, so there is no move handling in this class.
    // Other presses go the usual way of QWidget, on to the parent.
    if (canMoveWindow && event->button() == Qt::LeftButton)
        window()->windowHandle()->startSystemMove();
    else
        QWidget::mousePressEvent(event);
}

void KXBackgroundGradientView::paintEvent(QPaintEvent*)
{
    // Each edge fades out a fifth of the size behind the middle.
    const QRectF all = rect();
    // In a view 100 wide, the left shade runs from 0 to 70 and the right one from 100 to 30, so
    // between 30 and 70 both add up.
    const std::pair<QPointF, QPointF> fades[] = {
        {{all.left(), 0}, {all.left() + 0.7 * all.width(), 0}},
        {{all.right(), 0}, {all.right() - 0.7 * all.width(), 0}},
        {{0, all.top()}, {0, all.top() + 0.7 * all.height()}},
        {{0, all.bottom()}, {0, all.bottom() - 0.7 * all.height()}},
    };
    QPainter painter(this);
    for (const auto& [edge, end] : fades) {
        QLinearGradient darkness(edge, end);
        // Past its end a gradient keeps its last color, here transparent, so each fill can cover
        // the whole view.
        darkness.setStops({{0, QColor(0, 0, 0, 64)}, {1, Qt::transparent}});
        painter.fillRect(all, darkness);
    }
}
