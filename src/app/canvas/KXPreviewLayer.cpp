#include "canvas/KXPreviewLayer.h"

#include "pictures/KXImage.h"

#include <QPainter>

void KXPreviewLayer::drawPicture(QPainter& painter) const
{
    const QRect change = takeChange();
    if (change.size() == image()->size().toSize()) {
        m_painted = paintedImage(*image(), screenColors());
    } else if (!change.isEmpty()) {
        const cv::Rect part(change.x(), change.y(), change.width(), change.height());
        const KXImage patch(image()->pixels()(part), image()->colorSpace());
        QPainter patcher(&m_painted);
        patcher.setCompositionMode(QPainter::CompositionMode_Source);
        patcher.drawImage(change.topLeft(), paintedImage(patch, screenColors()));
    }
    drawImage(painter, bounds(), m_painted);
}
