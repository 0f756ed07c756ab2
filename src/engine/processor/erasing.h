#pragma once

#include "files/PictureFile.h"
#include "layers/PictureState.h"

// What shows in place of the marked objects, for a layer above the others: of the size of the
// canvas, and transparent where nothing was erased. Other layers with pictures but the first hold
// what was erased before; the new one has that too. Takes a while: any thread.
Result<PictureFile> pictureWithout(
    const MaskPixels& marks, const PictureState::Ref& picture, std::stop_token stop);
