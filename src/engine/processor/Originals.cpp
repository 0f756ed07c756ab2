#include "processor/Originals.h"

#include "rendering/RenderQueue.h"

PictureState::Ref untouchedPicture(const Source::Ref& source)
{
    const auto layer = std::make_shared<LayerState>();
    layer->mask = std::make_shared<MaskState>();
    layer->source = source;
    const auto picture = std::make_shared<PictureState>();
    picture->layers = {layer};
    picture->orientation = source->info().orientation;
    picture->canvasSize = source->info().size;
    return picture;
}

KXImage::Ref smallOriginal(const PictureState::Ref& picture, bool appliesCrop)
{
    return RenderQueue::run({.picture = picture,
                                .longestSide = smallSide,
                                .appliesCrop = appliesCrop,
                                .content = Program::Photograph,
                                .isClamped = true})
        .image;
}
