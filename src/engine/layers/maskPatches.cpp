#include "layers/BrushStroke.h"
#include "layers/KXLayer.h"
#include "layers/KXMask.h"
#include "layers/LayerOwner.h"
#include "pictures/KXImage.h"

// How the canvas sees a stroke grow.

void KXMask::setUpdatePreviewCallback(Patch callback)
{
    m_picturePatch = std::move(callback);
    ++m_patchSeries;
    m_unshown = m_strokeArea;
    renderPatch();
}

PictureState KXMask::frame() const
{
    PictureState picture;
    picture.canvasSize = canvasSize();
    picture.crop = owner() ? owner()->cropDescription() : std::nullopt;
    return picture;
}

void KXMask::showPatches(QRect touched)
{
    const int blur = std::ceil(feather());
    const QRect changed = touched.adjusted(-blur, -blur, blur, blur);
    m_unshown |= changed;
    m_strokeArea |= changed;
    renderPatch();
}

// One patch at a time: changes that come meanwhile are in the next one.
void KXMask::renderPatch()
{
    if (m_isRendering || !m_picturePatch || !owner())
        return;
    const QRect changed = std::exchange(m_unshown, {});
    const ShownRegion shown = m_shown;
    const QRectF pixels = shown.pixelsOf(changed, frame());
    if (pixels.isEmpty())
        return;

    m_isRendering = true;
    const ShownRegion part = shown.part(pixels);
    owner()->renderPatch(part.region, part.size, m_isLowRes,
        [=, self = weak_from_this(), series = m_patchSeries](
            const std::shared_ptr<KXImage>& image) {
            const auto mask = self.lock();
            if (!mask)
                return;
            mask->m_isRendering = false;
            if (series == mask->m_patchSeries && !image)
                mask->m_unshown |= changed; // comes with the next dab
            else if (const Patch patch = mask->m_picturePatch;
                     patch && series == mask->m_patchSeries)
                patch(image, shown.size, shown.region, pixels);
            if (image)
                mask->renderPatch();
        });
}
