#include "canvas/KXPreviewLayer.h"

#include "pictures/KXImage.h"

#include <QPainter>

void KXPreviewLayerProtocol::setMagnificationFilterNearest(bool isNearest)
{
    if (std::exchange(m_isNearest, isNearest) != isNearest)
        setNeedsDisplay(bounds());
}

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

void KXPreviewLayer::updateWithImage(const std::shared_ptr<KXImage>& image, QRectF rect)
{
    QImage shown = image ? image->CGImage() : QImage();
    if (image && image->isMask())
        shown = redMask(shown);
    if (rect.isNull())
        return setContents(shown);

    QImage whole = contents();
    if (shown.isNull() || shown.format() != whole.format())
        return;
    setContents({}); // else the painter would copy the whole picture for this patch
    QPainter painter(&whole);
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    painter.drawImage(QPointF(rect.left(), whole.height() - rect.bottom()), shown);
    painter.end();
    setContents(whole);
}

void KXPreviewLayer::draw(QPainter& painter) const
{
    const bool isSmooth = painter.testRenderHint(QPainter::SmoothPixmapTransform);
    painter.setRenderHint(QPainter::SmoothPixmapTransform, !isMagnificationFilterNearest());
    SceneLayer::draw(painter);
    painter.setRenderHint(QPainter::SmoothPixmapTransform, isSmooth);
}
