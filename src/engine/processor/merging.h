#pragma once

#include "files/PictureFile.h"
#include "layers/PictureState.h"

// One picture that shows in place of these layers, or above them, exactly what they show, with what
// they leave uncovered as alpha. Takes a while: any thread.
PictureFile mergedLayers(
    const PictureState& picture, const std::vector<int>& indexes, bool staysAboveThem);
