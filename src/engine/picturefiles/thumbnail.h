#pragma once

#include "pictures/KXImage.h"

// The picture of a file, upright and small, for the screen. Camera files bring one along, which
// comes much sooner than a development. Null when the file can't be read. (any thread)
KXImage::Ref thumbnailOfFile(const QString& path, int longerSide);
