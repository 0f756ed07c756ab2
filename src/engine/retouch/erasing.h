#pragma once

#include "basics/Result.h"
#include "layers/PictureState.h"

#include <stop_token>

class KXLayer;

// A layer that shows what surrounds the marked objects in their place. It goes above the others, is
// as large as the canvas and transparent where nothing was erased. Other layers with pictures but
// the first hold what was erased before; the new one has that too. The path is that of the file
// that the history keeps of it. At least one place is marked. Takes a while: any thread. Throws when
// the memory doesn't hold it.
Result<std::shared_ptr<KXLayer>> erasingLayer(const PictureState::Ref& picture,
    const MaskPixels& marks, const QString& path, std::stop_token stop = {});
