#pragma once

#include "basics/Result.h"
#include "layers/PictureState.h"

#include <stop_token>

class KXLayer;

// A picture that another program changes goes there as a file and comes back as a layer. Any
// thread.

// The finished picture, upright and without the crop, as a TIFF of 16 bits in working colors.
Result<> writeFinishedPicture(
    const PictureState::Ref& picture, const QString& path, std::stop_token stop = {});

// What has become of that file, as an unattached layer whose pixels lie as those of the canvas do.
// The history keeps them at the second path.
Result<std::shared_ptr<KXLayer>> layerWithChangedPicture(const QString& path,
    const PictureState& picture, const QString& texturePath, std::stop_token stop = {});
