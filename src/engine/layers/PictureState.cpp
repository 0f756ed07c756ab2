#include "layers/PictureState.h"

#include "picturefiles/Source.h"

int orientationOf(const LayerState& layer, int ofCanvas)
{
    return layer.isTextureUpright && layer.source ? layer.source->info().orientation : ofCanvas;
}

bool showScene(const std::vector<LayerState::Ref>& layers)
{
    return std::ranges::any_of(layers, [](const LayerState::Ref& layer) {
        return layer->source
            && (layer->source->info().isSceneLight || layer->source->info().showsScene);
    });
}

QSizeF PictureState::croppedSize() const
{
    return crop && !crop->isIdentity() ? crop->cropRect().size() : QSizeF(canvasSize);
}

QTransform PictureState::croppedFromCanvas() const
{
    if (!crop || crop->isIdentity())
        return {};
    const QTransform canvasUp(1, 0, 0, -1, 0, canvasSize.height());
    const QTransform croppedDown(1, 0, 0, -1, 0, croppedSize().height());
    return canvasUp * crop->appropriateAffineTransform() * croppedDown;
}
