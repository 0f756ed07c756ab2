#include "canvas/KXPreviewLayerProtocol.h"

#include "pictures/KXImage.h"
#include "pictures/converting.h"

#include <QPainter>

static QRect wholeOf(const KXImage& image)
{
    return {0, 0, int(image.imageWidth()), int(image.imageHeight())};
}

static cv::Mat regionOf(const cv::Mat& pixels, QRect rect)
{
    return pixels({rect.x(), rect.y(), rect.width(), rect.height()});
}

void KXPreviewLayerProtocol::updateWithImage(const std::shared_ptr<KXImage>& image, QRectF rect)
{
    if (rect.isNull()) {
        m_image = image;
        m_change = image ? wholeOf(*image) : QRect();
        return setNeedsDisplay(bounds());
    }
    if (!m_image || !image || image->isMask() != m_image->isMask())
        return;

    const QRect whole = wholeOf(*m_image);
    const QPoint corner(
        int(std::floor(rect.left())), whole.height() - int(std::ceil(rect.bottom())));
    const QRect change = wholeOf(*image).translated(corner) & whole;
    if (change.isEmpty())
        return;

    cv::Mat shown(whole.height(), whole.width(), m_image->isMask() ? CV_32FC1 : CV_32FC3,
        m_image->floatImageData());
    convertedPixels(regionOf(image->pixels(), change.translated(-corner)), image->colorSpace(),
        m_image->colorSpace(), 32)
        .copyTo(regionOf(shown, change));
    m_change |= change;

    const QRectF around = change.adjusted(-1, -1, 1, 1); // neighbors melt into each other
    const double x = bounds().width() / whole.width(), y = bounds().height() / whole.height();
    setNeedsDisplay(QRectF(bounds().left() + around.left() * x,
        bounds().bottom() - around.bottom() * y, around.width() * x, around.height() * y));
}

void KXPreviewLayerProtocol::setScreenColors(const ScreenColors::Ref& screen)
{
    m_screenColors = screen;
    m_change = m_image ? wholeOf(*m_image) : QRect();
    setNeedsDisplay(bounds());
}

void KXPreviewLayerProtocol::setMagnificationFilterNearest(bool isNearest)
{
    if (std::exchange(m_isNearest, isNearest) != isNearest)
        setNeedsDisplay(bounds());
}

QRect KXPreviewLayerProtocol::takeChange() const { return std::exchange(m_change, {}); }

// Red light through which the picture is seen.
static QImage redMask(const QImage& grey)
{
    static const QList<QRgb> reds = [] {
        QList<QRgb> colors;
        for (int value = 0; value < 256; ++value)
            colors << qRgba(255, 0, 0, value);
        return colors;
    }();
    QImage indexed(grey.constBits(), grey.width(), grey.height(), grey.bytesPerLine(),
        QImage::Format_Indexed8);
    indexed.setColorTable(reds);
    return indexed.convertToFormat(QImage::Format_ARGB32_Premultiplied);
}

QImage paintedImage(const KXImage& image, const ScreenColors::Ref& screen)
{
    return image.isMask() ? redMask(image.CGImage()) : image.CGImage(screen);
}

// A picture of just the size in which it is shown stays sharp only on whole pixels of the screen.
static QTransform toWholePixels(QRectF shown, QSizeF size)
{
    const bool isLying = std::abs(shown.width() - size.width()) >= 1;
    const QSizeF own = isLying ? size.transposed() : size;
    if (std::abs(shown.width() - own.width()) >= 1 || std::abs(shown.height() - own.height()) >= 1)
        return {};
    return QTransform::fromTranslate(-shown.left(), -shown.top())
        * QTransform::fromScale(own.width() / shown.width(), own.height() / shown.height())
        * QTransform::fromTranslate(std::round(shown.left()), std::round(shown.top()));
}

void KXPreviewLayerProtocol::draw(QPainter& painter) const
{
    if (!m_image || m_image->size().isEmpty() || bounds().isEmpty())
        return;
    const bool wasSmooth = painter.testRenderHint(QPainter::SmoothPixmapTransform);
    const QTransform old = painter.transform(), toDevice = painter.deviceTransform();
    const QTransform fromScreen = toDevice.inverted() * old;
    painter.setTransform(
        toDevice * toWholePixels(toDevice.mapRect(bounds()), m_image->size()) * fromScreen);
    painter.setRenderHint(QPainter::SmoothPixmapTransform, !m_isNearest);
    const double opacity = painter.opacity();
    constexpr double opacityOfMasks = 0.5; // the edges below have to be seen
    painter.setOpacity(m_image->isMask() ? opacity * opacityOfMasks : opacity);
    drawPicture(painter);
    painter.setOpacity(opacity);
    painter.setRenderHint(QPainter::SmoothPixmapTransform, wasSmooth);
    painter.setTransform(old);
}
