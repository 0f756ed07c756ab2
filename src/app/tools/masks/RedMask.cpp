#include "tools/masks/RedMask.h"

#include "canvas/KXImageView.h"
#include "canvas/PreviewRoad.h"
#include "document/KXDocument.h"

RedMask::RedMask(const Canvas& canvas, KXImageProcessor::Processor picture)
    : m_canvas(canvas)
    , m_picture(std::move(picture))
{
}

RedMask::~RedMask() { show(nullptr, nullptr); }

void RedMask::update()
{
    m_isOutdated = true;
    if (!m_isRendering)
        render();
}

void RedMask::render()
{
    m_isOutdated = false;
    const auto layer = m_picture->editedLayer();
    if (!m_picture->showMask() || !layer || !layer->hasMask())
        return show(nullptr, nullptr);

    m_isRendering = true;
    const auto wanted = m_canvas.road.obtainPreviewRequestParametersForScale(1);
    const auto answer = [=, this](const auto& mask, const auto& lowRes, QSizeF, QRectF) {
        m_isRendering = false;
        const bool isSeen = wanted.fits(m_canvas.road.obtainPreviewRequestParametersForScale(1));
        if (isSeen && m_picture->editedLayer() == layer)
            show(mask, lowRes);
        if (m_isOutdated || !isSeen) // nobody tells of a zoom while the tool is still being made
            render();
    };
    layer->obtainMaskPreviewAtRoi(wanted.roi, wanted.size, m_guard(answer));
}

void RedMask::show(const std::shared_ptr<KXImage>& mask, const std::shared_ptr<KXImage>& lowRes)
{
    if (!mask && !m_isShown)
        return; // else each stroke would paint the whole canvas
    m_isShown = mask != nullptr;
    m_canvas.view.setMaskPreview(mask);
    m_canvas.view.updateLowResMaskPreview(lowRes);
}
