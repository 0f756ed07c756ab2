#pragma once

#include "basics/Result.h"
#include "files/PictureFile.h"

class KXLayer;

// An unattached layer with a picture in working colors, 16 bits or floats. The path is that of the
// file that the history keeps of it; empty: none. Any thread.
Result<std::shared_ptr<KXLayer>> layerWithPicture(PictureFile file, const QString& path);
