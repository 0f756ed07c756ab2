#pragma once

#include "files/PictureFile.h"
#include "layers/PictureState.h"

// One picture that shows over the layers below exactly what these layers show there, with what they
// leave uncovered as alpha. Takes a while: any thread.
PictureFile mergedLayers(const PictureState& picture, const std::vector<int>& indexes);
