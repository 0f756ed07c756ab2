#include "tools/pipette/KXPipetLensController.h"

#include "canvas/KXImageView.h"
#include "canvas/screenColors.h"
#include "crop/upright.h"
#include "document/KXDocument.h"
#include "pictures/KXImage.h"
#include "theme/painting.h"
#include "theme/theme.h"

#include <QPainter>

static constexpr double sideOfPixel = 16, margin = 5, heightOfNumbers = 18; // points
static constexpr double side = KXPipetLensController::samples * sideOfPixel;
static constexpr QSizeF sizeOfLens(side + 2 * margin, side + heightOfNumbers + 2 * margin);
static constexpr double fromPointer = 18;
static constexpr double around = 40; // pixels that are rendered on each side of the sample

KXPipetLensController::KXPipetLensController(const Canvas& canvas)
    : m_canvas(canvas)
{
    m_observers.add(kKXImageProcessorStateDidChange, canvas.document->imageProcessor(), [this] {
        m_isCurrent = false;
        showSample();
    });
}

// ---- the place

void KXPipetLensController::setPlace(std::optional<QRectF> place)
{
    for (const auto& changed : {std::exchange(m_place, place), place})
        if (changed)
            m_canvas.view.updateTool(changed->adjusted(-1, -1, 1, 1));
}

// Below the pointer and at its right, or at the other side where the view ends. y grows upwards.
void KXPipetLensController::showLens(QPointF pointer)
{
    m_sample = m_canvas.view.roiForPreviewCenteredAtLocation(pointer, {samples, samples});
    if (m_sample.isNull())
        return hideLens();
    m_pointer = pointer;
    const QRectF view = m_canvas.view.viewBounds();
    QRectF place(pointer + QPointF(fromPointer, -fromPointer - sizeOfLens.height()), sizeOfLens);
    if (place.right() > view.right())
        place.moveRight(pointer.x() - fromPointer);
    if (place.top() < view.top())
        place.moveTop(pointer.y() + fromPointer);
    showSample();
    setPlace(place);
}

void KXPipetLensController::follow()
{
    if (m_pointer)
        showLens(*m_pointer);
}

void KXPipetLensController::hideLens()
{
    m_pointer.reset();
    m_sample = {};
    setPlace({});
}

// ---- the pixels

void KXPipetLensController::showSample()
{
    if (m_sample.isNull())
        return;
    const QRectF needed = m_sample & QRectF({}, m_canvas.view.croppedSize());
    if (!m_isCurrent || !m_region.contains(needed))
        render();
    if (!m_pixels || !m_region.contains(needed))
        return; // until the others come, the lens shows what it has

    const QPoint corner(int(m_sample.left() - m_region.left()),
        int(m_region.bottom() - m_sample.bottom())); // the image begins at the top
    m_shown = m_pixels->CGImage(screenColorsOf(m_canvas.view))
                  .copy(QRect(corner, QSize(samples, samples)))
                  .transformed(uprightFromStored(m_canvas.view.orientation()));
    const QPoint middle = corner + QPoint(samples / 2, samples / 2);
    const float* pixel
        = m_pixels->floatImageData() + 3 * (middle.y() * m_pixels->imageWidth() + middle.x());
    for (int channel = 0; channel < 3; ++channel)
        m_color[channel] = int(pixel[channel] * 255);
    setPlace(m_place);
}

// One at a time; the next one is for the place where the pointer is then.
void KXPipetLensController::render()
{
    if (m_isRendering)
        return;
    m_isRendering = m_isCurrent = true;
    const QRectF region = m_sample.adjusted(-around, -around, around, around)
        & QRectF({}, m_canvas.view.croppedSize());
    const auto show = m_guard([this, region](const RenderAnswer& answer) {
        m_isRendering = false;
        m_pixels = answer.image;
        m_region = answer.image ? region : QRectF();
        if (answer.image) // else the next movement tries again
            showSample();
    });
    m_canvas.document->imageProcessor()->render(
        {.region = region, .colorSpace = 1, .isClamped = true, .lane = RenderLane::Rough}, show);
}

// ---- the look

void KXPipetLensController::paint(QPainter& painter) const
{
    if (!m_place || m_shown.isNull())
        return;
    painter.save();
    painter.translate(m_place->left(), m_place->bottom());
    painter.scale(1, -1); // texts stand upright
    paintShape(painter, QRectF({}, sizeOfLens), theme().cornerRadius, theme().panel, theme().line);
    const QRectF pixels(margin, margin, side, side);
    painter.drawImage(pixels, m_shown);
    const QRectF middle(
        pixels.center() - QPointF(sideOfPixel, sideOfPixel) / 2, QSizeF(sideOfPixel, sideOfPixel));
    paintShape(painter, middle.adjusted(-1, -1, 1, 1), 0, {}, Qt::black);
    paintShape(painter, middle, 0, {}, Qt::white);

    static const QColor colors[]{{255, 120, 110}, {110, 220, 130}, {120, 170, 255}};
    painter.setFont(kitFont());
    for (int channel = 0; channel < 3; ++channel) {
        painter.setPen(colors[channel]);
        painter.drawText(
            QRectF(margin + channel * side / 3, margin + side + 2, side / 3, heightOfNumbers),
            Qt::AlignCenter, QString::number(m_color[channel]));
    }
    painter.restore();
}
