#include "layers/partialPictures.h"

#include "picturefiles/Source.h"

std::shared_ptr<LayerState> opaque(const LayerState& layer)
{
    const auto state = std::make_shared<LayerState>(layer);
    state->isEnabled = true;
    state->amount = 1;
    state->blendMode = "Normal";
    state->mask = std::make_shared<MaskState>();
    return state;
}

PictureState::Ref pictureBefore(const PictureState& picture, quint64 filter)
{
    for (size_t i = 0; i < picture.layers.size(); ++i) {
        const auto& filters = picture.layers[i]->subLayers;
        const auto found = std::ranges::find(filters, filter, &LayerState::id);
        if (found == filters.end())
            continue;
        const auto layer = opaque(*picture.layers[i]);
        layer->subLayers.assign(filters.begin(), found);
        layer->effectsAmount = 1; // its filters are mixed in when all have worked
        const auto before = std::make_shared<PictureState>(picture);
        before->layers.resize(i);
        before->layers.push_back(layer);
        return before;
    }
    return nullptr;
}
