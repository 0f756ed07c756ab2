#pragma once

#include "layers/PictureState.h"

// Snapshots that show a part of what another one shows. Layers are named by their IDs.

// A layer that lets nothing of what lies below show through: shown, without mask and mixing.
std::shared_ptr<LayerState> opaque(const LayerState& layer);

// What a filter works on: the layers below and the filters before it. Null when it is no filter of
// this picture.
PictureState::Ref pictureBefore(const PictureState& picture, quint64 filter);
