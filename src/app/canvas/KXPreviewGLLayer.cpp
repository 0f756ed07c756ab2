#include "canvas/KXPreviewGLLayer.h"

#include "pictures/KXImage.h"

#include <QPaintEngine>
#include <QPainter>
#include <QPainterPath>

void KXPreviewGLLayer::drawPicture(QPainter& painter) const
{
    const bool usesOpenGL = painter.paintEngine()->type() == QPaintEngine::OpenGL2;
    if (!usesOpenGL || !drawTexture(painter))
        drawImage(painter, bounds(), paintedImage(*image(), screenColors()));
}

// What the painter may touch, in pixels of its device.
static QRegion clipOfDevice(const QPainter& painter)
{
    const double ratio = painter.device()->devicePixelRatioF();
    const QRect all(
        0, 0, qCeil(painter.device()->width() * ratio), qCeil(painter.device()->height() * ratio));
    if (!painter.hasClipping())
        return all;
    const QPainterPath path = painter.deviceTransform().map(painter.clipPath());
    return QRegion(path.toFillPolygon().toPolygon()) & all;
}

bool KXPreviewGLLayer::drawTexture(QPainter& painter) const
{
    const QRectF place = bounds();
    const QTransform fromUnitSquare(
        place.width(), 0, 0, -place.height(), place.left(), place.bottom());
    const KXGLTexture::Place shown{.toDevice = fromUnitSquare * painter.deviceTransform(),
        .clip = clipOfDevice(painter),
        .isNearest = !painter.testRenderHint(QPainter::SmoothPixmapTransform),
        .opacity = painter.opacity()};

    painter.beginNativePainting();
    QRect change = takeChange();
    if (!m_texture || !m_texture->isOfCurrentContext()
        || m_texture->screenColors() != screenColors()) {
        m_texture = std::make_unique<KXGLTexture>(screenColors());
        change = QRect(QPoint(), image()->size().toSize());
    }
    if (!change.isEmpty())
        m_texture->update(*image(), change);
    if (m_texture->canPaint())
        m_texture->paint(shown);
    painter.endNativePainting();
    return m_texture->canPaint();
}
