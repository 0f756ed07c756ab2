#include "window/PictureView.h"

#include "processor/names.h"

#include <QPainter>

void PictureView::setProcessor(std::shared_ptr<KXImageProcessor> processor)
{
    m_processor = std::move(processor);
    m_observers.clear();
    m_image = {};
    if (m_processor)
        m_observers.add(kKXImageProcessorStateDidChange, m_processor, [this] { render(); });
    render();
    update();
}

// One at a time: what changes meanwhile comes with the next one.
void PictureView::render()
{
    m_needsRender = m_isRendering;
    if (m_isRendering || !m_processor || m_processor->canvasSize().isEmpty())
        return;
    m_isRendering = true;
    const QRectF picture(QPointF(), m_processor->imageSize());
    const QSizeF room = size() * devicePixelRatioF();
    const QSizeF fitting = m_processor->orientation() > 4 ? room.transposed() : room;
    const auto show
        = [=, this, processor = m_processor](const KXImageProcessor::Image& image, auto&&...) {
              m_isRendering = false;
              if (image && processor == m_processor) {
                  m_image = image->imageByApplyingOrientation(processor->orientation())->CGImage();
                  update();
              }
              if (m_needsRender)
                  render();
          };
    m_processor->processImageRect(
        picture, picture.size().scaled(fitting, Qt::KeepAspectRatio), true, m_guard(show));
}

void PictureView::paintEvent(QPaintEvent*)
{
    if (m_image.isNull())
        return;
    QRectF place(QPointF(), QSizeF(m_image.size()).scaled(size(), Qt::KeepAspectRatio));
    place.moveCenter(QRectF(rect()).center());
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(place, m_image);
}

void PictureView::resizeEvent(QResizeEvent*) { render(); }
