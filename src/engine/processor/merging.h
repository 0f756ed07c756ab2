#pragma once

#include "files/PictureFile.h"
#include "layers/PictureState.h"

// One picture that looks exactly like these layers, in their place or above them, and is
// transparent where they leave uncovered what is below. Takes a while: any thread.
PictureFile mergedLayers(
    const PictureState& picture, const std::vector<int>& indexes, bool staysAboveThem);
