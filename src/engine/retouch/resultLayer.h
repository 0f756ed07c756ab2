#pragma once

#include "basics/Result.h"
#include "layers/PictureState.h"
#include "picturefiles/PictureFile.h"

#include <stop_token>

class KXLayer;

// The whole photograph with all that its layers do, without the crop. Any thread.
Result<PictureFile> finishedPicture(const PictureState::Ref& picture, std::stop_token stop = {});

// An unattached layer with a picture in working colors, 16 bits or floats. The path is that of the
// file that the history keeps of it; empty: none. Any thread.
Result<std::shared_ptr<KXLayer>> layerWithPicture(PictureFile file, const QString& path);
